import { beginsAtRight, withNumbersApart } from '@pelmora/basics';
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { VirtuosoHandle } from 'react-virtuoso';
import { appState, isForFirstGeneration } from '../../AppInfo';
import {
  type ConsoleLine,
  consoleLines,
  consoleStore,
  isConsoleEmpty,
  lineText,
  newestLine,
  PRINTCONSOLECONTROLLER,
  startColor,
} from '../../controls/console';
import { articleAddress, consoleArticle } from '../../controls/dialogs/articles';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getInterface } from '../../HardwareInterface/HWInterface';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { PlatformIsAndroid } from '../../platformInfo';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { late } from '../../widget/late';
import { PanelGuard } from '../../widget/PanelGuard';
import { getMappedColor, isLightColor } from './colors';
import { followNewText } from './spokenText';
import { copyConsole } from './transcript';
import { useDrawSoon } from './useDrawSoon';
import { followUserPort, sendUserData, userPortStore } from './userInput';

/** A line's pieces, each in its stored colour, or in the colour that `colorOf` makes of it. */
const renderSegments = (line: ConsoleLine, colorOf = (color: string) => color): ReactNode => {
  const isAtRight = beginsAtRight(lineText(line));
  return line.text.map((piece, index) => (
    <span
      // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only ever added at the end
      key={index}
      className={classes(
        piece.color !== startColor && 'console_color',
        isLightColor(piece.color) && 'is_light',
      )}
      style={{ color: colorOf(piece.color) }}
    >
      {withNumbersApart(piece.text, isAtRight)}
    </span>
  ));
};

export const longList = async () => (await import('./longList')).default;
const Virtuoso = late(longList);

/** Whether a program runs in this page or in its playground, and may print more. */
function useIsProgramRunning(): boolean {
  const [isRunning, setRunning] = useState(false);
  useEffect(() => {
    const ends = [
      GlobalEventSystem.subscribe('LumoraWindow.InterpreterRunning', () => setRunning(true)),
      GlobalEventSystem.subscribe('LumoraWindow.InterpreterStopped', () => setRunning(false)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, []);
  return isRunning;
}

/** New lines bring the end into view. It stays there when the last line grows, and when lines wrap beside an open panel. */
function Lines({ lines }: { lines: readonly ConsoleLine[] }) {
  const list = useRef<VirtuosoHandle>(null);
  const isAtEnd = useRef(true);
  const newest = lines[lines.length - 1]?.lineNumber;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a long list stays as long while new lines come
  useEffect(() => list.current?.scrollToIndex({ index: 'LAST', align: 'end' }), [newest]);
  return (
    <Virtuoso
      ref={list}
      className="console_lines"
      role="log"
      aria-label={i18n.t('Console')}
      // Otherwise it would be read aloud again with every line that comes into view.
      aria-live="off"
      totalCount={lines.length}
      initialTopMostItemIndex={{ index: 'LAST', align: 'end' }}
      // New lines are drawn before the list scrolls to them. Otherwise it is blank for a moment whenever many come at once.
      increaseViewportBy={{ top: 0, bottom: 2000 }}
      followOutput={() => 'auto'}
      // A few rows: it learns only afterwards that the last line takes more than one.
      atBottomThreshold={100}
      atBottomStateChange={(isAtBottom) => {
        isAtEnd.current = isAtBottom;
      }}
      totalListHeightChanged={() => {
        if (isAtEnd.current) list.current?.scrollToIndex({ index: 'LAST', align: 'end' });
      }}
      computeItemKey={(index) => lines[index]?.lineNumber ?? index}
      itemContent={(index) => {
        const line = lines[index];
        return (
          <div className="console_line">
            {line && renderSegments(line, getMappedColor)}
            {index === lines.length - 1 && (
              <span className="console_cursor" aria-hidden="true">
                _
              </span>
            )}
            <br />
          </div>
        );
      }}
    />
  );
}

/** Says new text to those who cannot see it, whether the console is open or not. */
export function SpokenText() {
  const [said, say] = useState({ time: 0, text: '' });
  useEffect(() => followNewText((text) => say({ time: Date.now(), text })), []);
  return (
    <div className="only_spoken" role="status">
      {/* A line that is printed again is said again. */}
      <p key={said.time}>{said.text}</p>
    </div>
  );
}

/** What people type goes to the program on the robot. */
function InputLine() {
  const { isConnected, isMissing } = useStore(userPortStore);
  const [text, setText] = useState('');
  const missing = isMissing ? 'controller.connectConsole' : 'Connect your robot to type here';
  const send = async (event: FormEvent) => {
    event.preventDefault();
    if (sendUserData(text, await getInterface())) setText('');
  };
  return (
    <form className="console_input" onSubmit={send}>
      <input
        type="text"
        aria-label={i18n.t('Type a line for your program')}
        placeholder={i18n.t(isConnected ? 'Type a line for your program' : missing)}
        autoComplete="off"
        autoCapitalize="off"
        spellCheck={false}
        dir="auto"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <button type="submit" className={classes('mij', isConnected && 'active')} disabled={!isConnected}>
        {i18n.t('console.send')}
      </button>
    </form>
  );
}

/** A word that stands for a moment in place of a button's label. */
const praiseTime = 2000;

function CopyButton({ isActive }: { isActive: boolean }) {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), praiseTime);
    return () => clearTimeout(timer);
  }, [isCopied]);
  return (
    <>
      <ButtonBase
        icon={isCopied ? 'check' : 'copy'}
        iconSizeStyle="20px"
        label={i18n.t(isCopied ? 'Copied' : 'Copy To Clipboard')}
        isActive={isActive}
        onClickCallback={() => void copyConsole().then(setCopied)}
      />
      <span className="only_spoken" role="status">
        {isCopied && i18n.t('Copied')}
      </span>
    </>
  );
}

interface PrintConsoleProps {
  /** The console can be seen. What is printed until then is kept. */
  isShowing: boolean;
}

/** A brain has a screen of its own, and the first block of many palettes prints there. */
function emptyWords(isOnBrain = false, isDeaf = false): string {
  if (isOnBrain && isDeaf) return i18n.t('console.isDeaf', { button: i18n.t('controller.connectConsole') });
  if (!isOnBrain || appState.getAppState().mode === 'Text')
    return i18n.t('What your program prints is shown here.');
  if (isForFirstGeneration()) return i18n.t('console.onScreen');
  return i18n.t('console.ofBlocks', { console: i18n.t('Console'), screen: i18n.t('category_screen') });
}

/** What the program prints, and what can be done with it. */
export function PrintConsole({ isShowing }: PrintConsoleProps) {
  useDrawSoon(consoleStore, isShowing);
  useEffect(() => (currentLine.keepsPrograms ? followUserPort() : undefined), []);
  const isRunning = useIsProgramRunning();
  const { isMissing } = useStore(userPortStore);
  const { hardwareTarget, targetMode } = useAppState();
  if (!isShowing) return null;
  // An arm's program runs in this page, and a virtual robot's in its playground. Neither needs the brain's console, or reads typed text.
  const isOnBrain = currentLine.keepsPrograms && hardwareTarget === 'brain' && targetMode === 'Physical';
  const lines = consoleLines();
  const isEmpty = isConsoleEmpty();
  const helpAddress = currentLine.keepsPrograms ? articleAddress(consoleArticle) : '';
  return (
    <div className={classes('console', isRunning && 'is_running')}>
      <div className="console_text" data-each-press>
        {isEmpty ? (
          <p className="empty_place">{emptyWords(isOnBrain, isMissing)}</p>
        ) : (
          // If the list does not arrive, the text can still be saved and copied.
          <PanelGuard>
            <Lines lines={lines} />
          </PanelGuard>
        )}
      </div>
      {/* The Android app takes no typed text. */}
      {isOnBrain && !PlatformIsAndroid && <InputLine />}
      <div className="console_buttons">
        <ButtonBase
          icon="trash"
          iconSizeStyle="20px"
          label={i18n.t('Clear')}
          isActive={!isEmpty}
          onClickCallback={PRINTCONSOLECONTROLLER.clearConsole}
        />
        <ButtonBase
          icon="save"
          iconSizeStyle="20px"
          label={i18n.t('Save')}
          isActive={!isEmpty}
          onClickCallback={() => void PRINTCONSOLECONTROLLER.saveConsoleToFile()}
        />
        <CopyButton isActive={!isEmpty} />
        <ButtonBase icon="help" spokenLabel={i18n.t('Help')} address={helpAddress} />
      </div>
    </div>
  );
}

/** The newest program's newest line, for eyes only, where the whole console has no room. */
export function NewestLine({ isShowing }: { isShowing: boolean }) {
  useDrawSoon(consoleStore, isShowing);
  const newest = newestLine();
  return isShowing && newest ? (
    <span className="console_newest" dir="auto" aria-hidden="true">
      {renderSegments(newest)}
    </span>
  ) : null;
}
