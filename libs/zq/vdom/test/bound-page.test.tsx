/*
 * Tests of components in pages that Knockout binds. Each test puts markup into the document, binds
 * it to a view model, then changes observables or the page and checks what the DOM and the view
 * model hold. One small component with a writeback property, a template slot, a named slot and
 * default content serves nearly all of them. Where a test waits for `whenReady` between a change
 * and its check, the update may come later; where it doesn't, the update has to happen within the
 * change itself.
 */
import ko from 'knockout';
import { Component, type ComponentChildren, h, render } from 'preact';
import { expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { Composite } from 'zqs/zqcomposite';
import { Config } from 'zqs/zqconfig';
import { registerElement } from 'zqs/zqcustomelement-registry';
import { ElementState } from 'zqs/zqcustomelement-utils';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { customElement, type PropertyChanged, Root, type Slot, type TemplateSlot } from 'zqs/zqvcomponent';
import { catchPageError } from '../../elements/test/page-errors';
import { whenReady } from '../../test/page';

interface CardProps {
  rating?: number;
  onRatingChanged?: PropertyChanged<number>;
  badge?: TemplateSlot<{ count: number }>;
  end?: Slot;
  children?: ComponentChildren;
}

customElement('test-card')(
  class extends Component<CardProps> {
    /**
     * Having `data` makes `badge` a template slot, which reaches the component as a function to
     * call with that data. `end` and the unnamed slot arrive as nodes, the latter as `children`.
     */
    static _metadata = {
      properties: { rating: { type: 'number', writeback: true } },
      slots: { '': {}, badge: { data: {} }, end: {} },
      extension: { _WRITEBACK_PROPS: ['rating'] },
    };

    /**
     * Only reports the new value and keeps no state, so the button shows it once it has come back
     * as a prop. A missing rating counts as 0, so the first click would report 1.
     */
    readonly #rate = () => this.props.onRatingChanged?.((this.props.rating ?? 0) + 1);

    /**
     * Every input has an element of its own, by which the tests tell them apart: button, `em`,
     * `div` and `footer`.
     */
    override render({ rating, badge, end, children }: CardProps) {
      return (
        <Root>
          <button type="button" onClick={this.#rate}>
            {rating}
          </button>
          <em>{badge?.({ count: 2 })}</em>
          <div>{children}</div>
          <footer>{end}</footer>
        </Root>
      );
    }
  },
);

// A bare element that does nothing with its template, so that a test can run the engine on it by
// hand.
registerElement(
  'test-item-list',
  { descriptor: { metadata: {} }, stateClass: ElementState },
  class extends HTMLElement {},
);

/**
 * Resolves to the first element of the markup, not to the `main` around it. The markup is in the
 * document before the bindings are applied.
 */
async function bind(markup: string, viewModel: object): Promise<HTMLElement> {
  const main = document.createElement('main');
  main.innerHTML = markup;
  document.body.append(main);
  ko.applyBindings(viewModel, main);
  await whenReady();
  return main.firstElementChild as HTMLElement;
}

it('writes what the component changes back into the view model', async () => {
  const rating = ko.observable(1);
  const card = await bind('<test-card rating="{{rating}}"></test-card>', { rating });
  card.querySelector('button')?.click();
  await whenReady();
  expect(rating()).toBe(2);
  rating(5);
  await whenReady();
  expect(card.querySelector('button')?.textContent).toBe('5');
});

it('writes nothing back of what the view model gave the component', async () => {
  const speed = ko.observable(1);
  // Reading 2.4 gives 2, while writing goes straight to `speed`. If the component wrote its 2
  // back, `speed` would drop from 2.4 to 2 and the last check would fail.
  const rounded = ko.pureComputed({ read: () => Math.round(speed()), write: speed });
  const card = await bind('<test-card rating="{{rounded}}"></test-card>', { rounded });
  speed(2.4);
  await whenReady();
  expect(card.querySelector('button')?.textContent).toBe('2');
  expect(speed()).toBe(2.4);
});

it('lets bindings go on in the content that the component places', async () => {
  const isOpen = ko.observable(false);
  const items = ko.observableArray(['a']);
  const card = await bind(
    `<test-card>
       <zq-bind-if test="[[isOpen]]"><b>open</b></zq-bind-if>
       <zq-bind-for-each data="[[items]]"><template><i :title="[[$current.data]]"></i></template></zq-bind-for-each>
     </test-card>`,
    { isOpen, items },
  );
  // The `b` has no title and so counts as "open". The query gives document order, so the order of
  // the content is checked as well.
  const shown = () =>
    [...card.querySelectorAll<HTMLElement>('div b, div i')].map((node) => node.title || 'open');
  expect(shown()).toEqual(['a']);
  isOpen(true);
  items.push('b');
  expect(shown()).toEqual(['open', 'a', 'b']);
  // The wait while the card is detached lets its disconnection take effect before it returns. The
  // changes after that show that the bindings still work, not just that the old nodes are there.
  card.remove();
  await whenReady();
  document.querySelector('main')?.append(card);
  await whenReady();
  expect(shown()).toEqual(['open', 'a', 'b']);
  isOpen(false);
  items.shift();
  expect(shown()).toEqual(['b']);
});

it('shows content in its slot that a binding adds later', async () => {
  const isOpen = ko.observable(false);
  const items = ko.observableArray<string>();
  const card = await bind(
    `<test-card>
       <zq-bind-if test="[[isOpen]]"><b slot="end">open</b></zq-bind-if>
       <zq-bind-for-each data="[[items]]"><template><i slot="end">item</i></template></zq-bind-for-each>
     </test-card>`,
    { isOpen, items },
  );
  isOpen(true);
  items.push('a');
  expect(card.querySelector('footer')?.textContent).toBe('openitem');
});

it('renders a template slot again when what its template reads has changed', async () => {
  const unit = ko.observable('new');
  // `badge` names the slot's data, whose count of 2 comes from the component's render. Inside a
  // larger expression the observable has to be called to give its value.
  const card = await bind(
    `<test-card><template slot="badge" data-zq-as="badge">
       <zq-bind-text value="[[badge.count + ' ' + unit()]]"></zq-bind-text>
     </template></test-card>`,
    { unit },
  );
  expect(card.querySelector('em')?.textContent?.trim()).toBe('2 new');
  unit('old');
  await whenReady();
  expect(card.querySelector('em')?.textContent?.trim()).toBe('2 old');
});

it('follows observables in the templates that it gives to elements of its own', async () => {
  const unit = ko.observable('new');
  const card = await bind(
    `<test-card><template slot="badge">
       <test-item-list><template slot="item"><i><zq-bind-text value="[[unit]]"></zq-bind-text></i></template></test-item-list>
     </template></test-card>`,
    { unit },
  );
  const customElement = card.querySelector('test-item-list') as HTMLElement;
  const engine = (await Config.__getTemplateEngine({ customElement })) as TemplateEngine;
  // The engine returns the row's nodes without placing them, which is left to the caller. A new
  // render must keep this same `i`, since the check below reads it again.
  const [item] = engine.execute(customElement, customElement.firstElementChild as HTMLTemplateElement);
  customElement.append(item);
  unit('old');
  expect(item.textContent).toBe('old');
  engine.clean(customElement);
});

it('ends the bindings of content that it does not show when its own have ended', async () => {
  const text = ko.observable('a');
  // The component declares no slot `extra` and renders none, yet the paragraph is bound, as the
  // one subscription shows.
  const card = await bind('<test-card><p slot="extra" :title="[[text]]"></p></test-card>', { text });
  expect(text.getSubscriptionsCount()).toBe(1);
  ko.removeNode(card);
  await whenReady();
  expect(text.getSubscriptionsCount()).toBe(0);
});

it('refuses a template slot without a template', async () => {
  const error = await catchPageError('unhandledrejection', () =>
    bind('<test-card><p slot="badge"></p></test-card>', {}),
  );
  expect(String(error)).toContain('Slot content for template slot badge must be a template element.');
});

// The hint comes from the composite's own view model, so its text appears only if its view is
// bound inside the virtual tree.
Composite.register('test-sign', {
  view: '<em><zq-bind-text value="[[hint]]"></zq-bind-text></em>',
  viewModel: class {
    readonly hint = 'composite';
  },
  metadata: {},
});

const Island = () => h('section', null, h('test-card', { rating: 1 }, 'in a tree'), h('test-sign', null));

it('shows the trees that a page renders into what it has bound', async () => {
  const place = await bind('<div></div>', {});
  render(<Island />, place);
  await whenReady();
  expect(place.textContent).toBe('1in a treecomposite');
  // What the page adds there still waits until it is bound.
  const added = document.createElement('test-card');
  // The expression stays plain attribute text until the bindings are applied to this element
  // itself.
  added.setAttribute('rating', '[[rating]]');
  place.firstElementChild?.append(added);
  ko.applyBindings({ rating: 2 }, added);
  await whenReady();
  expect(added.querySelector('button')?.textContent).toBe('2');
});

it('shows the trees that a page renders before it binds, and binds what stands around them', async () => {
  const main = document.createElement('main');
  main.innerHTML = '<div></div><test-card rating="[[rating]]"></test-card>';
  document.body.append(main);
  render(<Island />, main.firstElementChild as Element);
  // Nothing is bound yet, so this polls for the text. Binding `main` afterwards passes over the
  // tree too and must leave it as it was, with only the 3 added behind it.
  await vi.waitFor(() => expect(main.firstElementChild?.textContent).toBe('1in a treecomposite'));
  ko.applyBindings({ rating: 3 }, main);
  await whenReady();
  expect(main.textContent).toBe('1in a treecomposite3');
});
