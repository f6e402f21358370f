import { expect, test, vi } from 'vitest';
import { DispatcherEvent } from './dispatcher';
import { EventTable } from './eventTable';
import { EventBus } from './GlobalEventSystem';
import { getLogger } from './logger';

test('a one-shot listener removes itself without robbing the next one of the event', () => {
  const bus = new EventBus<{ 'Area.Event': number[] }>();
  const heard: string[] = [];
  const once = () => {
    heard.push('once');
    bus.off('Area.Event', once);
    bus.on('Area.Event', () => heard.push('added during the event'));
  };
  bus.on('Area.Event', once);
  bus.on('Area.Event', (...values) => heard.push(values.join()));
  bus.fireEvent('Area.Event', 1, 2, 3);
  expect(heard).toEqual(['once', '1,2,3']);
  bus.fireEvent('Area.Event', 4);
  expect(heard.slice(2)).toEqual(['4', 'added during the event']);
});

test('a broken listener keeps neither the others nor the caller from going on', () => {
  const logged = vi.spyOn(getLogger('events'), 'error').mockReturnValue();
  const bus = new EventBus<{ 'Area.Event': [] }>();
  const heard = vi.fn();
  const failure = new Error('broken listener');
  bus.on('Area.Event', () => {
    throw failure;
  });
  bus.on('Area.Event', heard);
  bus.fireEvent('Area.Event');
  expect(heard).toHaveBeenCalledOnce();
  expect(logged).toHaveBeenCalledExactlyOnceWith('a listener of Area.Event has failed', failure);
});

test('a typed event is silent while switched off, and lets a failure through to its owner', () => {
  const event = new DispatcherEvent<number>();
  const heard = vi.fn();
  event.registerCallback(heard);
  event.setEventsEnabled(false);
  event.fire(1);
  event.setEventsEnabled(true);
  event.fire(2);
  expect(heard.mock.calls).toEqual([[2]]);
  event.registerCallback(() => {
    throw new Error('broken listener');
  });
  expect(() => event.fire(3)).toThrow('broken listener');
});

test('a module table keeps each callback once and only warns about an unknown one', () => {
  const log = getLogger('event table test');
  log.warn = vi.fn();
  const table = new EventTable<{ loaded: [name: string] }>(log);
  const heard = vi.fn();
  table.on('loaded', heard);
  table.on('loaded', heard);
  table.off('loaded', () => {});
  table.fireEvent('loaded', 'square');
  expect(heard.mock.calls).toEqual([['square']]);
  expect(vi.mocked(log.warn).mock.calls.map(([text]) => text)).toEqual([
    'Duplicate callback.',
    'Unknown callback.',
  ]);
});
