// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { consoleLines, lineText, PRINTCONSOLECONTROLLER } from '../controls/console';
import { LUMORA_WINDOW_CONTROL, simulatorViewStore } from '../controls/simulator';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { keptInView } from '../layout/playground/bounds';
import { isCertificateLink } from '../Playgrounds/playgroundRequests';
import { settings } from '../settings';
import { type SimNotice, SimInterpreterStateEnum as State } from './messages';
import { SimWindowController } from './SimWindowController';

/** No page comes: what it would say is said here. */
beforeEach(() => void vi.stubGlobal('fetch', () => new Promise(() => {})));

/**
 * A frame gets its contentWindow only once it is in the document, so it is appended at once.
 */
const newFrame = () => document.body.appendChild(document.createElement('iframe'));

/**
 * Brings a controller to the point where its page is expected but has not announced itself:
 * isWindowReady stays false until a test says windowOpen. The scene is changed first, because the
 * reload in changeScene forgets any frame. The new frame is then handed over through the refSetter
 * that openSimulator has left in the store.
 */
function open(scene = 'OpenGrid') {
  const controller = new SimWindowController();
  controller.listen();
  controller.changeScene(scene);
  controller.openSimulator();
  const frame = newFrame();
  simulatorViewStore.get().refSetter?.(frame);
  // Records pile up in sent.mock.calls and do not reach the frame.
  const sent = vi.spyOn(frame.contentWindow!, 'postMessage').mockImplementation(() => {});
  // A notice comes from the frame and our own origin unless a test says otherwise: from is spread
  // last, so it can replace either one.
  const says = (data: SimNotice, from: MessageEventInit = {}) =>
    dispatchEvent(new MessageEvent('message', { data, source: frame.contentWindow, origin, ...from }));
  return { controller, frame, sent, says };
}

// The view is shared between tests. Closing it makes the controller drop its frame, so its message
// listener, which stays on the window, has no sender left to hear. A view left open would also
// make the next openSimulator return before it sets its own refSetter.
afterEach(() => LUMORA_WINDOW_CONTROL.closeTallyrunView());

test('only its own frame, showing our own site, is heard, and nothing is posted to any other site', () => {
  const { controller, says, sent } = open();
  // Right window, wrong origin. The next notice has the right origin and the wrong window, so each
  // check is tried alone.
  says({ kind: 'windowOpen' }, { origin: 'https://elsewhere.example' });
  says({ kind: 'windowOpen' }, { source: newFrame().contentWindow });
  expect(controller.isWindowReady).toBe(false);
  says({ kind: 'windowOpen' });
  controller.sendStopInterpreter();
  expect(sent.mock.calls).toEqual([[{ command: 'StopInterpreter' }, '/']]);
});

test.each([
  ['has run', 'standard', false],
  ['was lost', '', true],
])('when the frame has loaded and its script %s, the playground is missing: %s', (_, theme, isMissing) => {
  const { controller, frame } = open();
  if (theme) frame.contentDocument!.documentElement.dataset.theme = theme;
  // No page has announced itself, so the failure can show only through the view, which giveUpPage
  // tells.
  frame.dispatchEvent(new Event('load'));
  expect(controller.hasWorldFailed).toBe(isMissing);
});

test.each([
  ['MINSTER25', 'SimulatorCommand'],
  ['PelloMars', 'PlaygroundCommand'],
])('the starting configuration of %s goes as a %s', (scene, command) => {
  const { controller, says, sent } = open(scene);
  says({ kind: 'windowOpen' });
  controller.sendPlaygroundConfig(null);
  expect(sent.mock.calls[0]?.[0]).toEqual({ command, action: 'starting_config', data: null });
});

test('the end of a stopped program is not taken for that of the next, and an error is cleared once', () => {
  const { controller, says } = open();
  const ends = vi.fn();
  controller.on('onRunEnded', ends);
  says({ kind: 'windowOpen' });
  controller.sendSetGeneratedCode('python', 'next');
  // The program sent above still has awaitsCode set, so this end is held back. The loading status
  // clears the flag, and the next end gets through.
  says({ kind: 'runEnded', end: { reason: 'stopped' } });
  says({ kind: 'interpreterStatus', status: State.loading });
  const end = { reason: 'error', error: { name: 'E', message: '', line: 1, traceback: '' } } as const;
  says({ kind: 'runEnded', end });
  expect(ends.mock.calls).toEqual([[end]]);
  // The error set hadPythonError, so the first round empties the console and resets the flag. In
  // the second round the flag is down and the words stay.
  for (const kept of ['', 'words']) {
    PRINTCONSOLECONTROLLER.addText('words');
    controller.sendSetGeneratedCode('python', '');
    expect(consoleLines().map(lineText)).toEqual([kept]);
  }
});

test('closing the view ends the run and every wait; a request then answers what came last', async () => {
  const { controller, says } = open();
  const stopped = vi.fn();
  const endListening = GlobalEventSystem.subscribe('LumoraWindow.InterpreterStopped', stopped);
  says({ kind: 'windowOpen' });
  // Closing fires InterpreterStopped only when the state has moved on from init.
  says({ kind: 'interpreterStatus', status: State.running });
  // Both requests wait for the same kind of notice, so a single worldLogs answers the two.
  const answered = [controller.getWorldErrorLogsAsString(), controller.getWorldErrorLogsAsString()];
  says({ kind: 'worldLogs', text: 'first' });
  expect(await Promise.all(answered)).toEqual(['first', 'first']);
  // Neither gets a notice. The first falls back on the stored text, the second answers false.
  const waits = [controller.getWorldErrorLogsAsString(), controller.pauseForWorldReady()];
  LUMORA_WINDOW_CONTROL.closeTallyrunView();
  expect(await Promise.all(waits)).toEqual(['first', false]);
  expect(stopped).toHaveBeenCalledTimes(1);
  endListening();
});

test('a page that is loaded anew ends the run of the one before, and forgets that this had failed', () => {
  const { controller, says } = open();
  const closed = vi.fn();
  controller.on('onWindowClose', closed);
  says({ kind: 'windowOpen' });
  says({ kind: 'interpreterStatus', status: State.running });
  says({ kind: 'worldFailed' });
  // Browsers drop what a page says while it goes.
  says({ kind: 'windowOpen' });
  // The second windowOpen found a page still in place, so onWindowClose ran before a fresh one,
  // with state init and world loading, took over.
  expect(closed).toHaveBeenCalledOnce();
  says({ kind: 'ready', isReady: true });
  expect([controller.lastState, controller.hasWorldFailed, controller.isWorldReady]).toEqual([
    State.init,
    false,
    true,
  ]);
});

// The host setting carries a path without a closing slash: hourglass shares its letters but not
// its path segment, and /hour/../other resolves to /other.
test.each([
  ['https://certificates.example/hour/dustrun/certificate/?id=1', true],
  ['https://certificates.example/hour/../other', false],
  ['https://certificates.example/hourglass', false],
  ['https://certificates.example.evil.example/hour/x', false],
  ['javascript:alert(1)', false],
])('the link %s is a certificate: %s', (link, isOne) => {
  settings.certificateHost = 'https://certificates.example/hour';
  expect(isCertificateLink(link)).toBe(isOne);
});

test('a third of the floating view and all of its handle stay on the page, below the top bar', () => {
  // Of the 600 pixels of width, 198 must stay visible: 198 - 600 = -402 on the left, 1200 - 198 =
  // 1002 on the right. Vertically the range runs from the bar at 50 to 800 - 60 = 740.
  const measures = { pageWidth: 1200, pageHeight: 800, barHeight: 50, width: 600, handleHeight: 60 };
  expect(keptInView({ xpos: -500, ypos: 10 }, measures)).toEqual({ xpos: -402, ypos: 50 });
  expect(keptInView({ xpos: 1100, ypos: 790 }, measures)).toEqual({ xpos: 1002, ypos: 740 });
});
