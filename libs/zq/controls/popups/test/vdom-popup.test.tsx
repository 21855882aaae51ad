/*
 * Renders `VPopup` with Preact into a positioned `main` element and looks at where its child ends
 * up. While open, the child is found in the popup layers and not in the page, yet later renders
 * must still reach it there. Each test starts with a new page and ends by unmounting.
 */
import { type JSX, render } from 'preact';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { VPopup, type VPopupProps } from 'zqs/zqpopupcore';
import { expectNoTraces, find } from './fixtures';

let page: HTMLElement;

beforeEach(() => {
  document.body.innerHTML = '<main style="position: absolute; left: 100px; top: 50px"></main>';
  page = find('main');
});

// Unmounting closes the popup, so it has to come before the check for traces.
afterEach(() => {
  render(null, page);
  expectNoTraces();
});

it('opens what takes the place of its child', () => {
  const show = (child: JSX.Element) =>
    render(<VPopup position={{ my: 'start top', at: 'end top', of: 'main' }}>{child}</VPopup>, page);
  show(<p>Loading</p>);
  // The type or key differs each time, so Preact creates a new element instead of updating the
  // open one. The exact text shows that the earlier popup is gone.
  for (const child of [<ul key="ul">List</ul>, <p key="p">Nothing</p>]) {
    show(child);
    expect(find('#zq-popup-layers').textContent).toBe(child.props.children);
    expect(page.textContent).toBe('');
  }
});

interface ListProps extends Partial<VPopupProps> {
  items: string[];
  isBefore?: boolean;
}

function List({ items, isBefore, ...props }: ListProps) {
  return (
    <section>
      {isBefore && <i>before</i>}
      <VPopup position={{ my: 'start top', at: 'end top', of: 'main' }} {...props}>
        <ul style="position: absolute; margin: 0">
          {items.map((item) => (
            <li key={item}>{item}</li>
          ))}
        </ul>
      </VPopup>
      {isBefore && <b>after</b>}
    </section>
  );
}

it('opens its child for as long as it is rendered, and keeps rendering it there', () => {
  render(<List items={['one']} layerSelectors="zq-listbox-drop-layer" />, page);
  expect(find('.zq-listbox-drop-layer > ul').textContent).toBe('one');
  // Siblings now appear on both sides of the popup. The hidden `div` must keep its place between
  // them although its child lives elsewhere, and the new items must land in the moved list in
  // order.
  render(<List items={['zero', 'one', 'two']} isBefore />, page);
  expect(find('#zq-popup-layers ul').textContent).toBe('zeroonetwo');
  expect(page.querySelector('ul')).toBeNull();
  expect([...find('section').children].map(({ localName }) => localName)).toEqual(['i', 'div', 'b']);
});
