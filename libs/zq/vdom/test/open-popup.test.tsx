/*
 * Checks that a component keeps its list in the right order while one of its elements lives
 * elsewhere in the page. The test takes a rendered element out of the component into a layer and
 * leaves a linked placeholder where it stood; later renders have to sort the other elements around
 * that placeholder. A map from popup to placeholder ties the two together: opening a popup fills
 * it, and the popup service that the tests install reads it.
 */
import { Component } from 'preact';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { services } from 'zqs/zqservices';
import { customElement, type HTMLVComponentElement, Root } from 'zqs/zqvcomponent';
import { linkPlaceholder } from 'zqs/zqvdom-patch';
import { whenReady } from '../../test/page';
import { show } from './fixtures';

interface BoardElement extends HTMLVComponentElement {
  items: string[];
}

/** Renders a list of elements named by its items, in a parent of their own or right inside the element. */
customElement('test-board')(
  class extends Component<{ items?: string[]; nested?: boolean }> {
    static _metadata = {
      properties: { items: { type: 'Array<string>' }, nested: { type: 'boolean' } },
    };

    override render({ items = [], nested }: { items?: string[]; nested?: boolean }) {
      // The key lets the library match an element to its item from render to render, so the popup
      // still counts as the same child after it has been moved. The id is what the test reads the
      // order from.
      const children = items.map((name) => <i key={name} id={name} />);
      return <Root>{nested ? <div>{children}</div> : children}</Root>;
    }
  },
);

const placeholders = new Map<Node, Element>();
const { popups } = services;

beforeEach(() => {
  Object.assign(services, { popups: { getPlaceholder: (popup: Node) => placeholders.get(popup) } });
});
afterEach(() => {
  placeholders.clear();
  services.popups = popups;
});

/** Moves an element into a layer, in which something else follows it. */
function openPopup(popup: Element): void {
  const placeholder = document.createElement('b');
  placeholder.id = 'place';
  // The placeholder must go in before the popup moves, since after() needs the place that the
  // popup still holds.
  popup.after(placeholder);
  linkPlaceholder(placeholder, popup);
  placeholders.set(popup, placeholder);
  const layer = document.body.appendChild(document.createElement('section'));
  // The popup's next sibling is now a node of the layer, which can't serve as the reference for an
  // insertion into the list.
  layer.append(popup, document.createElement('hr'));
}

it.each(['', 'nested'])('renders around a popup that is open elsewhere %s', async (attributes) => {
  const board = show<BoardElement>(`<test-board items='["popup", "last"]' ${attributes}></test-board>`);
  await whenReady();
  const popup = board.querySelector('#popup') as Element;
  openPopup(popup);
  // Starting from "popup last", the lists add an item before the popup, add one behind it, drop
  // one and swap the rest around it, and at last replace everything but the popup.
  for (const items of ['first popup last', 'first popup second last', 'last popup first', 'popup third']) {
    board.items = items.split(' ');
    await whenReady();
    const rendered = Array.from(board.querySelectorAll('i, b'), ({ id }) => id);
    // For "first popup last" this expects "first place last": the popup is outside the board, so
    // the query finds the placeholder in its stead.
    expect(rendered.join(' ')).toBe(items.replace('popup', 'place'));
    expect(popup.parentElement?.localName).toBe('section');
  }
});
