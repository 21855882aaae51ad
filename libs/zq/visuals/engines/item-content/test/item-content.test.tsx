/*
 * Tests what an application shows in place of drawn items, by means of a small component that
 * draws cards. It is registered as an element, so that a template in a page, a virtual tree or a
 * function can supply the content. The tests change the state of one card directly or give the
 * element new cards, and then look for what has stayed and what has ended. For Safari only the
 * name of the browser is set, and the places where it would draw are worked out from the
 * attributes written.
 */
import ko from 'knockout';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { __registerWidget, Components, CustomElementBridge } from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { LumoBaseComponent, type RendererContext } from 'zqs/zqlumo-base';
import { ItemContent, type ItemContext, type ItemRenderer } from 'zqs/zqlumo-itemcontent';
import {
  Agent,
  BaseComponent,
  ClipPath,
  type ComponentCallback,
  Container,
  type Context,
} from 'zqs/zqlumo-toolkit';
import type { VDomTemplateElement } from 'zqs/zqtemplateengine-utils';
import 'zqs/zqvcomponent';
import { bind, whenReady } from '../../../../test/page';

interface Card {
  id: string;
  load: number;
}

/** Draws all cards anew each time, and hands on what they show. */
class Cards extends BaseComponent<{ cards?: Card[]; renderer?: ItemRenderer }> {
  contents = new Map<string, ItemContent>();
  #drawing = new Container(this.context);

  override render(options: Cards['Options']): void {
    this.Options = options;
    const last = this.#drawing;
    const lastContents = this.contents;
    this.#drawing = new Container(this.context);
    // The new drawing joins the page while the old one is still in it. Taking over moves nodes
    // without loss only between two places in the page; otherwise they are appended, and the focus
    // is gone.
    this.addChild(this.#drawing);
    this.contents = new Map();
    for (const { id } of options.cards ?? []) {
      const content = new ItemContent(this.context);
      this.contents.set(id, content);
      this.#drawing.addChild(content);
      const before = lastContents.get(id);
      if (before) content.takeOver(before);
      this.show(id, 'resting');
    }
    // Contents that were taken over have given up their context, so this ends only those of cards
    // that are no longer there.
    last.removeFromParent();
    last.destroy();
    this.RenderComplete();
  }

  show(id: string, state: string): void {
    const card = this.Options.cards?.find((other) => other.id === id);
    const context = this.context.fixRendererContext?.({ ...card, state }) as ItemContext;
    if (this.Options.renderer) this.contents.get(id)?.show(this.Options.renderer, context);
  }
}

class ZqTestCards extends LumoBaseComponent {
  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    return new Cards(context, callback, callbackObj);
  }

  override _GetComponentRendererOptions() {
    return [{ path: 'renderer', slot: 'cardTemplate' }];
  }

  override _NeedsTrackableProperties() {
    return true;
  }

  /**
   * Left empty so that the last content is still alive when the next render takes it over.
   */
  override _CleanOldContent() {}
}
__registerWidget('zq.zqTestCards', LumoBaseComponent, ZqTestCards);

declare global {
  interface TorvikComponents {
    'zq-test-cards': { props: { cards?: Card[]; renderer?(context: object): object | null } };
  }
}

// The widget name ties the element to the class registered above, and getWidget asks for the
// instance by the same name.
CustomElementBridge.register('zq-test-cards', {
  metadata: {
    properties: { cards: { type: 'Array<object>' }, renderer: { type: 'function' } },
    slots: { cardTemplate: { data: {} } },
    extension: { _WIDGET_NAME: 'zqTestCards' },
  },
});

const STYLE = 'style="display: block; width: 400px; height: 200px"';
const getElement = () => document.querySelector('zq-test-cards')!;
const getWidget = () =>
  Components.__GetWidgetConstructor(getElement(), 'zqTestCards')?.('instance') as ZqTestCards;
const getCards = () => getWidget()._component as Cards;
const getTexts = () => [...getElement().querySelectorAll('b')].map(({ textContent }) => textContent);

/** What is shown of a card, with a shift that all read. */
const shift = ko.observable('early');
/**
 * Reading the observable here subscribes whatever shows the text, so the number of subscriptions
 * tells how many cards are still alive.
 */
const getText = ({ id, load, state }: Card & { state: string }) => `${id} ${load} ${state} ${shift()}`;

async function showInPage(): Promise<void> {
  await bind(
    `<zq-test-cards ${STYLE}><template slot="cardTemplate" data-zq-as="card"><svg width="200" height="60">
      <foreignObject width="200" height="60"><b><zq-bind-text value="[[getText(card)]]"></zq-bind-text></b><input />
      </foreignObject></svg></template></zq-test-cards>`,
    { getText },
  );
}

async function showInVirtualTree(): Promise<void> {
  const main = document.createElement('main');
  main.dataset.zqBindingProvider = 'vdom';
  main.innerHTML = `<zq-test-cards ${STYLE}><template slot="cardTemplate"></template></zq-test-cards>`;
  // The render function is set before the tree enters the page, so that the element finds it when
  // it starts.
  const template = main.querySelector('template') as VDomTemplateElement;
  template.render = (card) => (
    <svg width="200" height="60">
      <title>Card</title>
      <foreignObject width="200" height="60">
        <b>{getText(card as Parameters<typeof getText>[0])}</b>
        <input />
      </foreignObject>
    </svg>
  );
  document.body.append(main);
  await whenReady();
}

it.each([
  ['a page', showInPage],
  ['a virtual tree', showInVirtualTree],
])('a template in %s follows its item, and people go on with what they do there', async (_, show) => {
  // Both cases share this observable, and each leaves it at late.
  shift('early');
  await show();
  getElement().cards = [
    { id: 'Press', load: 1 },
    { id: 'Paint', load: 2 },
  ];
  await whenReady();
  const input = getElement().querySelector('input')!;
  input.focus();
  await userEvent.keyboard('oil');
  getCards().show('Press', 'hovered');
  expect(getTexts()).toEqual(['Press 1 hovered early', 'Paint 2 resting early']);
  getElement().cards = [{ id: 'Press', load: 3 }];
  await whenReady();
  expect(getTexts()).toEqual(['Press 3 resting early']);
  expect(getElement().querySelector('input')).toBe(input);
  expect(document.activeElement).toBe(input);
  // Typed without a new focus, so the caret must have stayed behind the first three letters.
  await userEvent.keyboard('!');
  expect(input.value).toBe('oil!');
  expect(shift.getSubscriptionsCount()).toBe(1);
  // All content ends when the element leaves the page.
  const parent = getElement().parentElement!;
  // Kept in a variable, because the query finds nothing once the element is out of the page.
  const element = getElement();
  element.remove();
  expect(shift.getSubscriptionsCount()).toBe(0);
  parent.append(element);
  await whenReady();
  // Shows that the content is bound again after the return, and not just still visible.
  shift('late');
  expect(getTexts()).toEqual(['Press 3 resting late']);
});

describe('in Safari, which heeds only what holds HTML and the whole drawing', () => {
  const own = Agent.browser;
  beforeEach(async () => {
    // Must come before anything is shown, since each call of show looks at the browser's name to
    // decide whether to follow the drawing.
    Object.assign(Agent, { browser: 'safari' });
    await showInPage();
    getElement().cards = [{ id: 'Press', load: 1 }];
    await whenReady();
  });
  afterEach(() => {
    Object.assign(Agent, { browser: own });
  });

  const getHolder = () => getElement().querySelector('foreignObject')!;

  /** Where Safari draws what has a position of its own, and where it belongs. */
  function getPlaces(): { drawn: number[]; meant: number[] } {
    const root = getCards().getCtx().getSvgDocument();
    const { x, y } = root.getBoundingClientRect();
    const { a: scale } = new DOMMatrix(getComputedStyle(root).transform);
    const holder = getHolder();
    // Safari heeds the scale of the whole drawing and the holder's own x and y, so only these
    // count here. The browser that runs the test heeds the groups as well, and its box therefore
    // tells the place that is meant.
    const drawn = [x + scale * holder.x.baseVal.value, y + scale * holder.y.baseVal.value, 200 * scale];
    const box = holder.getBoundingClientRect();
    return { drawn: drawn.map(Math.round), meant: [box.x, box.y, box.width].map(Math.round) };
  }

  it('HTML stays in its place when the drawing is moved and enlarged', async () => {
    const content = getCards().contents.get('Press')!;
    const { x, y } = getHolder().getBoundingClientRect();
    // At a scale of 2 the content belongs 80 pixels to the right. The whole drawing is then
    // enlarged twice and the holder's x is 40, which comes to the same 80.
    for (const scale of [1, 0.5, 2]) {
      (content.getParent() as Container).setScale(scale, scale);
      content.setTranslate(40, 20);
      await whenReady();
      const place = [x + 40 * scale, y + 20 * scale, 200 * scale];
      expect(getPlaces()).toEqual({ drawn: place, meant: place });
    }
  });

  it('the page goes on placing and measuring its HTML', async () => {
    const content = getCards().contents.get('Press')!;
    content.setTranslate(40, 20);
    await whenReady();
    const { x } = getHolder().getBoundingClientRect();
    getHolder().setAttribute('x', '10');
    // Showing releases the holder first. The x of 10 differs from what was last written and is
    // left, while the other attributes get back the page's values, so measuring is right at once.
    getCards().show('Press', 'hovered');
    expect(content.getDimensions()).toMatchObject({ x: 10, y: 0, w: 200, h: 60 });
    await whenReady();
    expect(content.getDimensions()).toMatchObject({ x: 10, y: 0, w: 200, h: 60 });
    expect(getPlaces().drawn[0]).toBe(x + 10);
  });

  it('HTML is as large as the page is zoomed', async () => {
    const holder = getHolder();
    const [{ width }, zoomed] = [holder.getBoundingClientRect(), new DOMRect(0, 0, 250, 75)];
    // Acts as a page zoomed to 250 / 200 = 1.25. The resize makes the holder 250 wide, and its
    // transform shrinks it again by as much, so the content still measures 200 by 60.
    vi.spyOn(holder, 'getBoundingClientRect').mockReturnValue(zoomed);
    window.dispatchEvent(new Event('resize'));
    await whenReady();
    expect([width, holder.width.baseVal.value, holder.style.zoom]).toEqual([200, 250, '1.25']);
    expect(getCards().contents.get('Press')!.getDimensions()).toMatchObject({ w: 200, h: 60 });
  });

  it('HTML shows no more than the groups around it let be seen', async () => {
    const content = getCards().contents.get('Press')!;
    const clip = new ClipPath();
    // The content begins at 40, so 150 − 40 = 110 of its width can be seen. Its height ends at 20
    // + 60 = 80, above the edge at 100, and stays whole.
    clip.addRect(0, 0, 150, 100);
    (content.getParent() as Container).setClipPath(clip);
    content.setTranslate(40, 20);
    await whenReady();
    expect(getComputedStyle(getHolder().firstElementChild!).clipPath).toBe(
      'polygon(0px 0px, 110px 0px, 110px 60px, 0px 60px)',
    );
  });
});

it('a function is asked for each state, and what it gives takes the place of the last', async () => {
  const [first, second] = ['circle', 'rect'].map((name) =>
    document.createElementNS('http://www.w3.org/2000/svg', name),
  );
  // Null means that nothing is to change, so the rectangle stays while the card is dragged.
  const renderer = vi.fn(({ state }: { state?: string }) =>
    state === 'dragged' ? null : { insert: state === 'resting' ? first : second },
  );
  await bind(`<zq-test-cards ${STYLE} cards="[[cards]]" renderer="[[renderer]]"></zq-test-cards>`, {
    cards: [{ id: 'Press', load: 1 }],
    renderer,
  });
  expect(first.isConnected).toBe(true);
  getCards().show('Press', 'hovered');
  expect([first.isConnected, second.isConnected]).toEqual([false, true]);
  getCards().show('Press', 'dragged');
  expect(second.isConnected).toBe(true);
  expect(renderer).toHaveBeenCalledTimes(3);
});

it('the function of an older template makes content that ends with the next', async () => {
  await bind(`<zq-test-cards ${STYLE}></zq-test-cards>`);
  const ended = vi.fn();
  const render = getWidget()._GetTemplateDataRenderer(({ parentElement, data }) => {
    const mark = document.createElementNS('http://www.w3.org/2000/svg', 'circle');
    parentElement.append(mark);
    $(mark).on('remove', () => ended(data));
  }, 'card');
  const content = new ItemContent<ItemContext & RendererContext>(getCards().getCtx());
  getCards().addChild(content);
  // The second call ends the first content only after its own has been made. The cleanup of the
  // first is read before rendering, so it can't be mixed up with that of the second.
  for (const data of ['first', 'second']) content.show(render, { data });
  expect(ended.mock.calls).toEqual([['first']]);
  expect(getElement().querySelectorAll('circle')).toHaveLength(1);
  // Nothing follows the second content, so only destroying its holder ends it.
  content.destroy();
  expect(ended).toHaveBeenCalledTimes(2);
});
