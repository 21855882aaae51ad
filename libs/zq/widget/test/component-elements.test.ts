/*
 * Tests a component that serves a custom element, where the widget sits on an inner list and the
 * page deals with the outer element. The widget is registered first, then the element whose
 * metadata names it. Each test gets a fresh element and its widget after the page has settled,
 * changes or moves one of them, and checks what the other shows. The log of steps and the switch
 * for coalescing are static, so they are shared by all decks.
 */
import { beforeAll, expect, it } from 'vitest';
import {
  __registerWidget,
  BaseComponent,
  type ComponentOptions,
  Components,
  CustomElementBridge,
} from 'zqs/zqcomponentcore';
import type { BridgedElement } from 'zqs/zqcustomelement';
import $ from 'zqs/zqjquery';
import { whenReady } from '../../test/page';

interface DeckOptions extends ComponentOptions {
  rawCard?: unknown;
  cards?: unknown;
}

/** A deck of cards whose widget lives on an inner list. */
class Deck extends BaseComponent {
  declare options: DeckOptions;
  /**
   * Static, because the custom element creates the widget and a test has no instance to configure
   * beforehand.
   */
  static isCoalescing = false;
  static readonly steps: string[] = [];

  /**
   * On true, leaving the page doesn't release at once, so a mere move can pass without a release
   * and a new setup.
   */
  override _VerifyConnectedForSetup() {
    return Deck.isCoalescing;
  }

  override _SetupResources() {
    super._SetupResources();
    Deck.steps.push('set up');
  }

  override _ReleaseResources() {
    super._ReleaseResources();
    Deck.steps.push('release');
  }

  override _NotifyDetached() {
    super._NotifyDetached();
    Deck.steps.push('detached');
  }
}

beforeAll(() => {
  __registerWidget('zq.zqTestDeck', BaseComponent, Deck);
  // The property `card` is served by the option `rawCard`, while `cards` has the same name on both
  // sides. The widget is found on the `ul`, the first child of the element.
  CustomElementBridge.register('test-deck', {
    metadata: {
      properties: { card: { type: 'any', writeback: true }, cards: { type: 'any' } },
      extension: { _WIDGET_NAME: 'zqTestDeck', _INNER_ELEM: 'ul', _ALIASED_PROPS: { card: 'rawCard' } },
    },
  });
});

async function createDeck(): Promise<{ element: BridgedElement; deck: Deck }> {
  const element = document.createElement('test-deck') as BridgedElement;
  // Set before the element enters the page, so it is there when the element gets connected.
  element.setAttribute('data-zq-binding-provider', 'none');
  document.body.append(element);
  await whenReady();
  // Drops the steps of creation. Tests see only what they cause themselves.
  Deck.steps.length = 0;
  return { element, deck: $(element.firstElementChild!).data('zq-zqTestDeck') };
}

/**
 * The returned array keeps filling as events fire, so it is requested before the action and read
 * after it.
 */
function listen(element: Element, type: string): unknown[] {
  const details: unknown[] = [];
  element.addEventListener(type, (event) => details.push((event as CustomEvent).detail));
  return details;
}

it('announces the options that serve its properties, and compares those that are written back by content', async () => {
  const { element, deck } = await createDeck();
  const details = listen(element, 'cardChanged');
  deck.option(
    'rawCard',
    { suit: 'hearts' },
    { _context: { internalSet: true, extraData: { item: $(element) } } },
  );
  // A new record with the same content. It counts as no change, which is why four writes give
  // three events.
  deck.option('rawCard', { suit: 'hearts' });
  deck.option('rawCard', 'ace', { _context: { originalEvent: new Event('click') } });
  // Written through the element, hence "external". The writes through the widget's options are
  // "internal".
  element.setProperty('card', 'joker');
  expect(details).toEqual([
    { value: { suit: 'hearts' }, previousValue: undefined, updatedFrom: 'internal', item: element },
    { value: 'ace', previousValue: { suit: 'hearts' }, updatedFrom: 'internal' },
    { value: 'joker', previousValue: 'ace', updatedFrom: 'external' },
  ]);
});

it('fires its events as DOM events, which can be refused', async () => {
  const { element, deck } = await createDeck();
  const details = listen(element, 'zqBeforeDeal');
  // "beforeDeal" reaches the element as "zqBeforeDeal", with the collection in its data turned
  // into the plain element. A call without data gives an empty detail.
  expect(deck._trigger('beforeDeal', null, { to: $(element) })).toBe(true);
  element.addEventListener('zqBeforeDeal', (event) => event.preventDefault());
  expect(deck._trigger('beforeDeal')).toBe(false);
  expect(details).toEqual([{ to: element }, {}]);
});

it('shows renderers the element in place of the widget', async () => {
  const { element, deck } = await createDeck();
  const context = { component: () => deck, data: 1 };
  expect(deck._FixRendererContext(context)).toEqual({ data: 1, componentElement: element });
  // The component was left out of a copy; the caller's own record still has it.
  expect(context).toHaveProperty('component');
});

it.each([
  ['at once', false, ['release', 'detached', 'set up']],
  ['not at all when it only moves', true, ['detached']],
])('releases its resources %s', async (_when, isCoalescing, steps) => {
  Deck.isCoalescing = isCoalescing;
  const { element } = await createDeck();
  // Moving an element disconnects and reconnects it within this one call.
  document.body.prepend(element);
  await whenReady();
  expect(Deck.steps).toEqual(steps);

  Deck.steps.length = 0;
  element.remove();
  await Promise.resolve();
  // A real removal must release in both cases. When coalescing, that may take until the promise
  // above has resolved.
  expect(Deck.steps).toContain('release');
  Deck.isCoalescing = false;
});

it('is not destroyed, neither by a call nor when the library cleans its element', async () => {
  const { element, deck } = await createDeck();
  // The refusal comes before any resource is released, as the empty log shows.
  expect(() => deck.destroy()).toThrow('destroy cannot be called on a custom element');
  expect(Deck.steps).toEqual([]);
  $(element).remove();
  expect(Deck.steps).toEqual(['release', 'detached']);

  // The library has taken the widget's data and listeners away for good.
  document.body.append(element);
  await whenReady();
  // Still the two steps from the removal: coming back to the page sets nothing up again.
  expect(Deck.steps).toHaveLength(2);
});

it('is reached from outside like any component', async () => {
  const { element } = await createDeck();
  Components.setComponentOption(element, 'cards', 52);
  expect(Components.getComponentOption(element, 'cards')).toBe(52);
  expect(Components.callComponentMethod(element, 'getProperty', 'cards')).toBe(52);
  // A method that the element lacks gives undefined instead of an error.
  expect(Components.callComponentMethod(element, 'absent')).toBeUndefined();
  expect(Components.getComponentElementByNode(element.firstElementChild!)).toBe(element);
});
