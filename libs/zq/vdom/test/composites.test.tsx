/*
 * Mixes composites, whose views Knockout binds, with Preact components and templates that move,
 * park or remove them. One module-level observable is bound in the view of `test-action-card`, so
 * its subscription count tells how many card views are still alive. The tests also compare class
 * lists and markup after each change. Since the observable keeps its value between tests, a test
 * that depends on it must set it first.
 */
import ko from 'knockout';
import { Component, type ComponentChildren, h, render } from 'preact';
import { expect, it } from 'vitest';
import { Composite } from 'zqs/zqcomposite';
import { customElement, Root } from 'zqs/zqvcomponent';
import { whenReady } from '../../test/page';
import { showTemplate } from './fixtures';

const isMarked = ko.observable(false);

Composite.register('test-action-card', {
  view: `<zq-bind-slot></zq-bind-slot><zq-bind-if test="[[isMarked]]"><hr></zq-bind-if>
    <footer><zq-bind-slot name="end"><zq-bind-text value="[[hint]]"></zq-bind-text></zq-bind-slot></footer>`,
  viewModel: class {
    readonly hint = 'No actions';
    /**
     * Hands the shared observable itself to the view, so that each bound card subscribes to it.
     */
    readonly isMarked = isMarked;
  },
  metadata: {},
});

/** Parks its children while it is closed. */
customElement('test-holder')(
  class extends Component<{ open?: boolean; children?: ComponentChildren }> {
    static _metadata = { properties: { open: { type: 'boolean' } } };

    override render({ open, children }: { open?: boolean; children?: ComponentChildren }) {
      // While closed this renders nothing in place of the children, so they leave the holder
      // without the row being removed from the list.
      return <Root>{open && children}</Root>;
    }
  },
);

it('ends the view of a composite with its place in the tree, and keeps it when it is only moved or parked', async () => {
  const rows = ko.observable(['a', 'b']);
  const open = ko.observable(true);
  const { output } = showTemplate(
    `<zq-bind-for-each data="[[rows]]"><template><test-holder open="[[open]]">
      <test-action-card></test-action-card></test-holder></template></zq-bind-for-each>`,
    { rows, open },
  );
  await whenReady();
  // Appending a child that is already there moves it to the end, which the DOM reports as a
  // disconnect followed by a connect.
  output.append(output.children[0]);
  open(false);
  await whenReady();
  // Changes while both cards are parked, so the two rules found after opening show that their
  // bindings stayed alive or caught up.
  isMarked(true);
  open(true);
  await whenReady();
  expect(output.querySelectorAll('hr')).toHaveLength(2);
  // One subscription for each of the two cards: more would mean that a move or a reopening had
  // bound a view twice.
  expect(isMarked.getSubscriptionsCount()).toBe(2);
  open(false);
  // Adds a row and drops them all before anything settles, while the holders are closed. Parked
  // cards must end their views too, though they aren't in the tree at that time.
  rows(['a', 'b', 'c']);
  rows([]);
  await whenReady();
  expect(isMarked.getSubscriptionsCount()).toBe(0);
});

it('exchanges only the classes that the tree gives an element', async () => {
  const host = document.body.appendChild(document.createElement('main'));
  host.dataset.zqBindingProvider = 'none';
  const show = (className?: string) => render(h('test-action-card', { class: className }), host);
  show('card late');
  await whenReady();
  const [{ classList }] = host.children;
  classList.add('zq-own');
  show('card');
  // 'late' goes because the tree gave it. 'zq-complete' and 'zq-own' came from elsewhere and must
  // outlast every later render.
  expect(classList.value).toBe('card zq-complete zq-own');
  show();
  expect(classList.value).toBe('zq-complete zq-own');
  render(null, host);
});

it('leaves the classes of an element alone that was there before its component', async () => {
  const host = document.body.appendChild(document.createElement('main'));
  host.dataset.zqBindingProvider = 'none';
  const show = (className: string) => render(h('test-late-card', { class: className }), host);
  show('card');
  const [{ classList }] = host.children;
  expect(classList.value).toBe('card');
  // Registered only now, so the element on the page is upgraded with its class already in place.
  Composite.register('test-late-card', { view: '<hr>', viewModel: class {}, metadata: {} });
  await whenReady();
  show('card open');
  expect(classList.value).toBe('card zq-complete open');
  render(null, host);
});

it('keeps to the slots of a composite what a template shows in it for a while', async () => {
  const name = ko.observable('');
  const { output } = showTemplate(
    `<test-action-card>
      <zq-bind-if test="[[name]]"><b>child</b> <i slot="end">end</i></zq-bind-if>
      <zq-bind-text value="[[name]]"></zq-bind-text>
    </test-action-card>`,
    { name },
  );
  await whenReady();
  isMarked(false);
  const seen: string[] = [];
  for (const text of ['', 'P1', '', 'P2']) {
    name(text);
    // Flips on each pass, starting from false: true, false, true, false. The rule therefore shows
    // on the passes with an empty name, where the default slot has no text either.
    isMarked(!isMarked());
    await whenReady();
    const [card] = output.children;
    // Drops comments, all whitespace and everything from the first div with attributes on. This is
    // why the expected texts read 'Noactions' and 'islot'.
    seen.push(card.innerHTML.replace(/<!--.*?-->|\s|<div .*/gs, ''));
  }
  const empty = '<footer>Noactions</footer>';
  const filled = '<footer><islot="end">end</i></footer>';
  expect(seen).toEqual([
    `<hr>${empty}`,
    `<b>child</b>P1${filled}`,
    `<hr>${empty}`,
    `<b>child</b>P2${filled}`,
  ]);
});
