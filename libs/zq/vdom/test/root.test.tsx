/*
 * Checks how a component and its custom element share one host. What the component gives its Root
 * lands on the element itself, beside what markup, scripts or an enclosing tree have put there,
 * and has to go again without harming those. The component is used in two ways: as an element in
 * markup, whose properties are set and whose changes are awaited, and as a component in a tree,
 * where render leaves the finished element at once. Other tests look at how Root is found behind
 * contexts and helpers, and at the handling of single listeners and styles.
 */
import { Component, createContext, createRef, render } from 'preact';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { customElement, Root, type RootProps } from 'zqs/zqvcomponent';
import { whenReady } from '../../test/page';
import { isGlobalEventListenerProperty } from '../host-attributes';
import { setStyle } from '../host-props';
import { show } from './fixtures';

interface BoxProps {
  root?: RootProps;
  class?: string;
  style?: object;
  'aria-label'?: string;
  role?: string;
  title?: string;
  plain?: boolean;
}

@customElement('test-box')
class Box extends Component<BoxProps> {
  /**
   * The names under _OBSERVED_GLOBAL_PROPS are attributes that the component wants to hear of as
   * props. The title is not among them, so it stays a matter of the element.
   */
  static _metadata = {
    properties: { root: { type: 'object' }, plain: { type: 'boolean' } },
    events: { zqOpen: {} },
    extension: { _OBSERVED_GLOBAL_PROPS: ['role', 'aria-label', 'id'] },
    methods: { open: {} },
  };
  open(): void {}
  override render({ root, plain, role, 'aria-label': label }: BoxProps) {
    // The section shows which role and label the component was given, apart from what Root puts on
    // the element around it.
    const content = <section role={role as 'note'} aria-label={label} />;
    return plain ? content : <Root {...root}>{content}</Root>;
  }
}

it('puts the props of the root on the element, beside what others gave it', async () => {
  const box = show('<test-box class="mine" style="color: red; top: 1px"></test-box>');
  const onClick = vi.fn();
  const oldRef = vi.fn();
  // The check inside runs at the moment the new ref is called, so it proves the order: the old ref
  // must have been given null before.
  const newRef = vi.fn(() => expect(oldRef).toHaveBeenLastCalledWith(null));
  Object.assign(box, {
    root: { class: 'a b', style: { top: 5, opacity: 0.5 }, title: 'tip', tabIndex: 0, onClick, ref: oldRef },
  });
  await whenReady();
  expect(box.className).toBe('mine a b zq-complete');
  // The root's top of 5 becomes 5px and takes the place of the 1px from the markup, opacity stays
  // a bare number, and the red that the root does not name is left alone.
  expect(box.style.cssText).toBe('color: red; top: 5px; opacity: 0.5;');
  expect([box.title, box.tabIndex]).toEqual(['tip', 0]);
  expect(oldRef).toHaveBeenLastCalledWith(box);

  Object.assign(box, { root: { class: 'b c', ref: newRef } });
  await whenReady();
  box.click();
  // Classes are changed one by one: "a" goes, "b" keeps its place and "c" is added at the end,
  // behind zq-complete. "mine" came from the markup and is not the root's to remove.
  expect(box.className).toBe('mine b zq-complete c');
  // The 1px of the markup does not return. The root had taken top over, so it goes with the root's
  // style.
  expect(box.style.cssText).toBe('color: red;');
  expect([box.hasAttribute('title'), box.hasAttribute('tabindex')]).toEqual([false, false]);
  expect(onClick).not.toHaveBeenCalled();
  expect(newRef).toHaveBeenCalledExactlyOnceWith(box);
  box.remove();
  await whenReady();
  // A removed element gives up its ref after the wait, not within remove() itself.
  expect(newRef).toHaveBeenLastCalledWith(null);
});

it('takes false in the props of the root for nothing', async () => {
  const box = show('<test-box></test-box>');
  Object.assign(box, { root: { class: false, role: false, tabIndex: false, 'aria-busy': false } });
  await whenReady();
  // Of the four, only aria-busy keeps its attribute when given false. The class attribute is there
  // for zq-complete and comes later, hence the order of the names.
  expect(box.getAttributeNames()).toEqual(['aria-busy', 'class']);
  expect(box.className).toBe('zq-complete');
});

it('hands observed global attributes to the component, also when they change', async () => {
  const box = show('<test-box role="note" aria-label="old" id="x"></test-box>');
  await whenReady();
  expect(box.innerHTML).toBe('<section role="note" aria-label="old"></section>');
  // The role has moved from the element to the component. The id is observed as well, yet it stays
  // where it is.
  expect([box.getAttribute('role'), box.id]).toEqual([null, 'x']);
  expect(CustomElementUtils.getElementState(box)?.getDescriptiveText()).toBe('old');
  box.setAttribute('aria-label', 'new');
  await whenReady();
  expect(box.innerHTML).toContain('new');
  // An attribute set later is taken off the element again in the same way once the component has
  // it.
  expect(box.hasAttribute('aria-label')).toBe(false);
  box.removeAttribute('aria-label');
  await whenReady();
  expect(box.innerHTML).toBe('<section role="note"></section>');

  // From here on there are two roles: the root puts "region" on the element, while the component
  // keeps the "note" that it got from the attribute.
  Object.assign(box, { root: { role: 'region' } });
  await whenReady();
  document.body.append(box);
  // Comes and goes within one task, and returns in another place further down. The "region" on the
  // element must not be taken for a role that the page has set, or it would replace the "note" of
  // the component.
  box.remove();
  await whenReady();
  show('<p></p>').append(box);
  await whenReady();
  expect(box.getAttribute('role')).toBe('region');
  expect(box.firstElementChild?.getAttribute('role')).toBe('note');

  box.remove();
  await whenReady();
  // A role set while the element is away does come from the page. On return it goes to the
  // component as "status", and the element gets the "region" of its root back.
  box.setAttribute('role', 'status');
  document.body.append(box);
  await whenReady();
  expect(box.getAttribute('role')).toBe('region');
  expect(box.firstElementChild?.getAttribute('role')).toBe('status');
});

it('renders the element itself when a tree uses the component', () => {
  const host = show('<section></section>');
  const ref = createRef<HTMLElement & { plain: unknown; open(): void }>();
  const root = { class: 'inner', style: { top: 1, left: 1 }, ref } as RootProps;
  const props: BoxProps = {
    class: 'outer',
    style: { top: 2, color: 'red' },
    title: 'tip',
    'aria-label': 'label',
  };
  render(<Box {...props} root={root} />, host);
  const box = ref.current as NonNullable<typeof ref.current>;
  expect(host.firstChild).toBe(box);
  // The class of the tree comes first, that of the root after it. For styles the root wins where
  // both name one: top is 1px and not 2px, while color and left each come from one side.
  expect(box.className).toBe('outer inner');
  expect(box.style.cssText).toBe('top: 1px; color: red; left: 1px;');
  // The title belongs to the element. The label is observed, so it goes to the component and shows
  // on the section below.
  expect([box.title, box.getAttribute('aria-label')]).toEqual(['tip', null]);
  expect(box.innerHTML).toBe('<section aria-label="label"></section>');

  box.plain = true;
  // In a tree the props come from the tree alone, so a property set on the element has no effect
  // and its methods refuse to run.
  expect(box.plain).toBeUndefined();
  expect(() => box.open()).toThrow('Cannot access element methods when rendered as a value based element.');
  // With plain the component renders no Root that could carry the title, but the outermost element
  // must have it all the same.
  render(<Box plain title="new" />, host);
  expect((host.firstElementChild as HTMLElement).title).toBe('new');
  render(null, host);
});

it('finds the root inside a context that the component provides', () => {
  const LabelContext = createContext('');
  class Labelled extends Component {
    static _metadata = {};
    override render() {
      // The provider is the outermost node that render gives, so Root has to be looked for beneath
      // it.
      return (
        <LabelContext.Provider value="label">
          <Root class="labelled" />
        </LabelContext.Provider>
      );
    }
  }
  customElement('test-labelled')(Labelled);
  const host = show('<section></section>');
  render(<Labelled />, host);
  expect(host.innerHTML).toBe('<test-labelled data-zq-jsx="" class="labelled"></test-labelled>');
});

it('finds the root that a helper or the consumer of a context renders, in either way of use', async () => {
  const NameContext = createContext('name');
  const ref = createRef<HTMLElement>();
  // Root comes to light only when this function has run; what the component itself returns does
  // not show it.
  const Helper = ({ name }: { name: string }) => (
    <Root ref={ref} class={name}>
      <b>{name}</b>
    </Root>
  );
  class Helped extends Component<{ title?: string; consumes?: boolean }> {
    static _metadata = { properties: { consumes: { type: 'boolean' } } };
    override render({ consumes }: { consumes?: boolean }) {
      if (!consumes) return <Helper name="helper" />;
      return <NameContext.Consumer>{(name: string) => <Helper name={name} />}</NameContext.Consumer>;
    }
  }
  customElement('test-helped')(Helped);
  const own = show('<test-helped></test-helped>');
  await whenReady();
  // The ref given to Root inside the helper gets the custom element itself, so no second element
  // has been made for it.
  expect([own.className, own.innerHTML, ref.current]).toEqual(['helper zq-complete', '<b>helper</b>', own]);

  const host = show('<section></section>');
  render(<Helped title="tip" consumes />, host);
  const [element] = host.children;
  expect(host.innerHTML).toBe(
    '<test-helped data-zq-jsx="" title="tip" class="name"><b>name</b></test-helped>',
  );
  expect(ref.current).toBe(element);
  // Between component and Root there is now a helper alone instead of a consumer with a helper.
  // The element must outlast that change, which is why the title and class are read from the
  // reference taken before.
  render(<Helped title="new" />, host);
  expect([host.children.length, (element as HTMLElement).title, element.className]).toEqual([
    1,
    'new',
    'helper',
  ]);
  render(null, host);
  expect(ref.current).toBeNull();
});

it('spares new listeners of the root the event that brought them', async () => {
  const box = show('<test-box></test-box>');
  await whenReady();
  const onClick = vi.fn();
  // The click reaches the section first and the element after it. This listener sets a new root in
  // between, so onClick could be in place by the time the same event arrives there.
  box.firstElementChild?.addEventListener('click', () => Object.assign(box, { root: { onClick } }));
  // An empty section has no height, and a real click needs something to hit.
  Object.assign((box.firstElementChild as HTMLElement).style, { display: 'block', height: '9px' });
  await userEvent.click(box.firstElementChild as Element);
  await whenReady();
  expect(onClick).not.toHaveBeenCalled();
  box.click();
  // The second click is heard, so the listener had been added and merely let the first event pass.
  expect(onClick).toHaveBeenCalledOnce();
});

it('lets a component hand its props on without its element', async () => {
  class Outer extends Component<BoxProps> {
    static _metadata = {};
    override render(props: BoxProps) {
      // The inner root follows the spread, so it wins over one among the props that are handed on.
      return (
        <Root class="outer">
          <Box {...props} root={{ class: 'inner' }} />
        </Root>
      );
    }
  }
  customElement('test-outer')(Outer);
  const outer = show('<test-outer></test-outer>');
  await whenReady();
  expect(outer.className).toBe('outer zq-complete');
  // Each Root has found its own element: had the box taken the outer one for its own, "inner"
  // would stand there.
  expect(outer.firstElementChild?.className).toBe('inner');
});

it('tells listeners of the DOM from those of the component', () => {
  const metadata = { properties: { onReady: {} }, events: { zqOpen: {} } };
  const names = ['onClick', 'onReady', 'onZqOpen', 'only'];
  // onReady is declared as a property and onZqOpen belongs to the declared event zqOpen. "only"
  // begins with "on" but has no capital after it. That leaves onClick for the DOM.
  expect(names.filter((name) => isGlobalEventListenerProperty(name, metadata))).toEqual(['onClick']);
});

it.each([
  ['width', 5, '5px'],
  ['lineHeight', 2, '2'],
  ['zIndex', 3, '3'],
  ['--size', 4, '4'],
  ['width', '50%', '50%'],
  ['width', null, ''],
])('sets the style %s from %s to "%s"', (key, value, expected) => {
  const { style } = document.createElement('p');
  // Without a width to begin with, the case of null would pass even if nothing were cleared.
  style.width = '1px';
  setStyle(style, key, value);
  // getPropertyValue wants names with dashes, so lineHeight becomes line-height; --size has no
  // capitals and passes unchanged.
  expect(style.getPropertyValue(key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`))).toBe(
    expected,
  );
});
