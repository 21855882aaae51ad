/*
 * Checks where the nodes in an element's slots end up as its component shows them, leaves them out
 * or moves them. The test panel has two places for its start slot and uses one or neither; a node
 * without a place is parked, so the same node can come back later. The nodes come from markup or
 * from an enclosing tree, and that tree goes on adding, sorting and removing them after the panel
 * has moved them.
 */
import { Component, type ComponentChildren, h, render } from 'preact';
import { expect, it } from 'vitest';
import { customElement, Parking, Root, type Slot } from 'zqs/zqvcomponent';
import { whenReady } from '../../test/page';
import { show } from './fixtures';

interface PanelProps {
  open?: boolean;
  flipped?: boolean;
  start?: Slot;
  children?: ComponentChildren;
}

interface PanelElement extends HTMLElement {
  open: boolean;
  flipped: boolean;
}

/** Shows its start slot while open, in the header or, flipped, in the footer. */
customElement('test-panel')(
  class extends Component<PanelProps> {
    /**
     * The slot with the empty name takes the child nodes that name no slot; render gets them as
     * children.
     */
    static _metadata = {
      properties: { open: { type: 'boolean' }, flipped: { type: 'boolean' } },
      slots: { '': {}, start: { implicitBusyContext: true } },
    };

    override render({ open, flipped, start, children }: PanelProps) {
      return (
        <Root>
          <header>{open && !flipped && start}</header>
          <main>{children}</main>
          <footer>{open && flipped && start}</footer>
        </Root>
      );
    }
  },
);

it("places the element's own child nodes, and parks those that the component leaves out", async () => {
  const panel = show<PanelElement>('<test-panel>text <b>bold</b><i slot="start">menu</i></test-panel>');
  // The nodes are picked up before the first render, so the later checks can tell the same node
  // from a copy. The query gives them in document order, whatever the order in the selector.
  const [bold, menu] = panel.querySelectorAll<HTMLElement>('b, i');
  await whenReady();
  expect(panel.querySelector('main')?.innerHTML).toBe('text <b>bold</b>');
  expect(panel.querySelector('b')).toBe(bold);
  expect(Parking.isParked(menu)).toBe(true);

  panel.open = true;
  await whenReady();
  expect(panel.querySelector('header i')).toBe(menu);
  panel.open = false;
  await whenReady();
  expect(Parking.isParked(menu)).toBe(true);
});

it.each([true, false])('keeps a node that the component moves (from its footer: %s)', async (flipped) => {
  const panel = show<PanelElement>('<test-panel><i slot="start">menu</i></test-panel>');
  const menu = panel.querySelector('i');
  Object.assign(panel, { open: true, flipped });
  await whenReady();
  // One render takes the node out of one place and puts it in the other. The header is rendered
  // before the footer, so with flipped true the new place asks for the node while the old one
  // still has it.
  panel.flipped = !flipped;
  await whenReady();
  expect(panel.querySelector(flipped ? 'header i' : 'footer i')).toBe(menu);
});

it('parks nothing of an element that has left the page, and shows its nodes again when it is back', async () => {
  const panel = show<PanelElement>('<test-panel><b>bold</b><i slot="start">menu</i></test-panel>');
  const [bold, menu] = panel.querySelectorAll<HTMLElement>('b, i');
  await whenReady();
  panel.remove();
  await whenReady();
  // The menu was parked when the panel left, so it must have been let go there too; otherwise it
  // would outlive its panel in the page.
  expect([bold.isConnected, menu.isConnected]).toEqual([false, false]);
  show('<p></p>').append(panel);
  await whenReady();
  expect(panel.querySelector('main b')).toBe(bold);
  expect(Parking.isParked(menu)).toBe(true);
});

it('follows the child nodes that an enclosing tree adds, moves and removes', async () => {
  const host = show('<section></section>');
  // Renders one keyed element for each letter and gives back what can be seen: the menu in the
  // header first, then the letters in main.
  const showPanel = async (open: boolean, items: string, menu?: string) => {
    const children = [...items].map((item) => <b key={item}>{item}</b>);
    render(h('test-panel', { open } as object, [...children, menu && <i slot="start">{menu}</i>]), host);
    await whenReady();
    return [...host.querySelectorAll('header > i, main > b')].map((node) => node.textContent).join('');
  };
  expect(await showPanel(true, 'az')).toBe('az');
  // From "az", two letters come before a, two come between a and z, and the menu joins them. The
  // tree must find the right neighbours although the panel has moved them into its main.
  expect(await showPanel(true, 'bcaxyz', 'menu')).toBe('menubcaxyz');
  expect(host.querySelector('header i')?.hasAttribute('data-zq-context')).toBe(true);
  // The panel is closed, so the menu is parked and missing from the text, while the letters shrink
  // to two in reverse order.
  expect(await showPanel(false, 'zc', 'menu')).toBe('zc');
  await showPanel(false, 'c');
  expect(await showPanel(true, 'c')).toBe('c');
  // The tree goes on changing while its host is away: c and the menu are added back and dropped
  // again. Once back in the page, nothing but the d may show.
  host.remove();
  await showPanel(true, 'cd', 'menu');
  await showPanel(true, 'd');
  document.body.append(host);
  expect(await showPanel(true, 'd')).toBe('d');
});
