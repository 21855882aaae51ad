/*
 * Registers callbacks on event objects, raises events and looks at who was called and how many
 * registrations are left. It covers names with an attribute after a colon, the ways to end
 * registrations, callbacks for a single call, silent events, and objects that listen to others.
 */
import { expect, it, vi } from 'vitest';
import { Events } from 'zqs/zqmodel';

const countHandlers = (events: Events) => [...events.eventHandlers.values()].flat().length;

it('tells a change of an attribute only to those who asked for it', () => {
  const events = new Events();
  const heard: string[] = [];
  events.on('change', () => heard.push('any'));
  events.on('change:price', () => heard.push('price'));
  events.on('change:a:b', () => heard.push('a'));
  // A change of an attribute does not reach those who listen to change itself, and a name with a
  // second colon reaches nobody here.
  for (const event of ['change:price', 'change:amount', 'change:a:b', 'change']) events.trigger(event);
  expect(heard).toEqual(['price', 'any']);
});

it.each<[string, (events: Events, context: object, callback: () => void) => void, number]>([
  ['a name, with those for its attributes', (events) => events.off('change'), 2],
  ['an attribute', (events) => events.off('change:price'), 3],
  ['a context', (events, context) => events.off(null, null, context), 1],
  ['a callback', (events, _, callback) => events.off(null, callback), 1],
  ['nothing', (events) => events.off(), 0],
])('ends the registrations that agree with %s', (_, end, left) => {
  const events = new Events();
  const context = {};
  const callback = () => {};
  events.on({ 'change add': callback, 'change:price': () => {} }, context);
  // The map above gave three registrations with a context. This one has none, so it counts apart
  // from the add with the context. With sync that makes five, and four are left before end runs.
  events.on('add', callback);
  // The same again makes no other registration.
  events.on('add', callback);
  events.on('remove', () => {}, context);
  events.off('remove');
  events.on('sync', () => {});
  expect(countHandlers(events)).toBe(5);
  events.off('sync');
  end(events, context, callback);
  expect(countHandlers(events)).toBe(left);
});

it('calls back once, also when the callback raises the event again', () => {
  const events = new Events();
  // The registration has to be gone before the callback runs, or raising add again would go on
  // without end.
  const callback = vi.fn(() => events.trigger('add'));
  events.once('add', callback);
  events.trigger('add');
  expect(callback).toHaveBeenCalledOnce();
  expect(countHandlers(events)).toBe(0);
});

it('tells silent events only to those who asked for them', () => {
  const events = new Events();
  const [deaf, alert] = [vi.fn(), vi.fn()];
  events.on('add', deaf);
  events.OnInternal('add', alert, null, false, true);
  events.TriggerInternal(true, 'add', 1, 2, 3);
  expect(deaf).not.toHaveBeenCalled();
  expect(alert).toHaveBeenCalledExactlyOnceWith(1, 2, 3);
});

it('ends only what the object itself has listened to', () => {
  const [sender, listener, other] = [new Events(), new Events(), new Events()];
  // An arrow function would not do: the results tell by this which object was called.
  const callback = vi.fn(function (this: unknown) {
    return this;
  });
  listener.listenTo(sender, 'add', callback);
  other.listenTo(sender, 'add', callback);
  listener.listenToOnce(sender, 'remove', callback);
  sender.trigger('remove');
  // The remove entry went with its single call, so what is left is add.
  expect(listener._listeningTo).toHaveLength(1);
  listener.stopListening(sender);
  sender.trigger('add');
  expect(callback.mock.results.map(({ value }) => value)).toEqual([listener, other]);
});

it('gives objects handlers of their own', () => {
  const [first, second] = [Events.Mixin({ name: 'a' }), Events.Mixin({ name: 'b' })];
  const callback = vi.fn();
  first.on('add', callback);
  second.trigger('add');
  expect([first.name, callback.mock.calls.length]).toEqual(['a', 0]);
});
