/*
 * Runs the same cases against two template engines and checks the DOM each one leaves behind. A
 * case renders rows with execute, puts the returned nodes into a list itself, then assigns a new
 * function to template.render and expects the shown rows to follow at once, until clean ends that.
 * The resolveProperties cases use the same assignment but read the values given to test-mark
 * instead of DOM nodes. The cases share the owner, the test-mark element and the toggle callback,
 * while each builds its own template.
 */
import ko from 'knockout';
import { Component, type ComponentChildren, h } from 'preact';
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { Config } from 'zqs/zqconfig';
import { registerElement } from 'zqs/zqcustomelement-registry';
import { ElementState } from 'zqs/zqcustomelement-utils';
import { Logger } from 'zqs/zqlogger';
import type { RenderFunction, TemplateEngine, VDomTemplateElement } from 'zqs/zqtemplateengine-utils';
import 'zqs/zqvcomponent';
import { whenReady } from '../../test/page';
import { show } from './fixtures';

// The defaults matter to the property cases: a size that fails validation falls back to 1, and
// label defaults to 'none' so that an explicit empty string can be told apart from a missing
// value.
registerElement(
  'test-mark',
  {
    descriptor: {
      metadata: {
        properties: { size: { type: 'number', value: 1 }, label: { type: 'string', value: 'none' } },
      },
    },
    stateClass: ElementState,
  },
  class extends HTMLElement {},
);

const owner = document.createElement('div');

function createTemplate(render: RenderFunction): VDomTemplateElement {
  return Object.assign(document.createElement('template'), { render });
}

/** A component that shows its text in another element once it is told to. */
let toggle: () => void;
class Toggle extends Component<{ text: string }, { on?: boolean }> {
  override componentDidMount(): void {
    // Each mount overwrites the callback, so with several rows only the one mounted last reacts:
    // after rows a and b, toggle switches b.
    toggle = () => this.setState({ on: true });
  }
  override render({ text }: { text: string }, { on }: { on?: boolean }): ComponentChildren {
    return on ? <b>{text}</b> : <i>{text}</i>;
  }
}

describe.each(['vdom', 'observable vdom'])('the %s template engine', (kind) => {
  let engine: TemplateEngine;
  beforeAll(async () => {
    const customElement = show('<test-mark></test-mark>', 'vdom');
    // The only difference between the two runs is this flag, and cases branch on kind where
    // tracking observables changes the outcome.
    const needsTrackableProperties = kind !== 'vdom';
    engine = (await Config.__getTemplateEngine({
      customElement,
      needsTrackableProperties,
    })) as TemplateEngine;
  });

  it('renders a row again where its nodes now are', async () => {
    const list = show('<ul><li>first</li><li>last</li></ul>');
    const shownItems = () => [...list.children].map(({ textContent }) => textContent);
    const template = createTemplate((item) => <li>{String(item)}</li>);
    // The caller places the nodes, between two items no template made, so a later render has to
    // work out its position from where the nodes are now.
    list.lastChild?.before(...engine.execute(owner, template, 'a'), ...engine.execute(owner, template, 'b'));
    template.render = (item) => [
      <li key="new">{`new ${item}`}</li>,
      <Toggle key="toggle" text={String(item)} />,
    ];
    expect(shownItems()).toEqual(['first', 'new a', 'a', 'new b', 'b', 'last']);
    toggle();
    // Preact applies setState later, so the new state must be rendered before the template changes
    // again.
    await whenReady();
    // The unchanged key keeps each Toggle and its state while its siblings change. Row a therefore
    // still shows <i> and row b <b>, each followed by bare text that children does not list.
    template.render = (item) => [<Toggle key="toggle" text={String(item)} />, 'text'];
    expect(list.textContent).toBe('firstatextbtextlast');
    expect([...list.children].map(({ localName }) => localName)).toEqual(['li', 'i', 'b', 'li']);
  });

  it('leaves a row the classes that a component has given it', () => {
    const list = show('<ul></ul>');
    const template = createTemplate(() => <li class="closable">a</li>);
    list.append(...engine.execute(owner, template));
    // This class is set behind the template's back. The next render swaps only what the template
    // gave: 'closable item' becomes 'item last'.
    list.children[0].classList.add('item');
    template.render = () => <li class="last">a</li>;
    expect(list.children[0].className).toBe('item last');
  });

  it('finds the place of a row that shows nothing for a while', async () => {
    const list = show('<ul><li>last</li></ul>');
    const template = createTemplate(() => []);
    list.prepend(...engine.execute(owner, template, 'a'), ...engine.execute(owner, template, 'b'));
    // Each string gives one item per letter and row: 'x' gives ax and bx, the empty string gives
    // nothing, and 'yz' gives ay az before by bz. Row order has to survive the empty step.
    const seen = ['x', '', 'yz'].map((names) => {
      template.render = (item) => Array.from(names, (name) => <li key={name}>{`${item}${name} `}</li>);
      return list.textContent;
    });
    expect(seen).toEqual(['ax bx last', 'last', 'ay az by bz last']);
    engine.clean(list);
    template.render = () => 'new';
    expect(list.textContent).toBe('ay az by bz last');
  });

  it('leaves the nodes of a cleaned row in their places, without its components', () => {
    const list = show('<ul><li>last</li></ul>');
    const unmounted = vi.fn();
    class Item extends Component {
      override componentWillUnmount = unmounted;
      override render() {
        return [<li key="1">one</li>, <li key="2">two</li>];
      }
    }
    const template = createTemplate(() => <Item />);
    list.prepend(...engine.execute(owner, template));
    const nodes = [...list.childNodes];
    engine.clean(list);
    // Cleaning twice must not unmount the component a second time.
    engine.clean(list);
    expect(unmounted).toHaveBeenCalledOnce();
    expect([...list.childNodes]).toEqual(nodes);
    template.render = () => <li>new</li>;
    expect(list.textContent).toBe('onetwolast');
  });

  it('finds rows that are only text', () => {
    const list = show('<p></p>');
    const template = createTemplate((item) => [item as string, '!']);
    list.append(...engine.execute(owner, template, 'a'));
    // The rows hold no element here, so clean has to reach them through their text nodes.
    engine.clean(list);
    template.render = () => 'new';
    expect(list.textContent).toBe('a!');
  });

  it('resolves and follows the properties of the designated element', () => {
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    // The title comes from the row's data but is not among the requested names, so it never
    // appears in the resolved values.
    const mark = (props: object) => (data: unknown) =>
      h('test-mark', { label: '', title: String(data), ...props });
    const template = createTemplate(mark({ size: 5 }));
    const validator = (_path: string[], value: unknown) => {
      if (value === 'big') throw new Error('not a number');
    };
    const resolve = () =>
      engine.resolveProperties(
        owner,
        template,
        'test-mark',
        new Set(['size', 'label']),
        'data',
        null,
        validator,
      );
    const properties = resolve();
    const disposed = resolve();
    const onChange = vi.fn();
    const onDisposedChange = vi.fn();
    properties.subscribe(onChange);
    disposed.subscribe(onDisposedChange);
    // Both results come from the same template, so disposing one must silence its own subscriber
    // and leave the other working.
    disposed.dispose();
    expect(properties.peek()).toEqual({ size: 5, label: '' });

    // A new function with equal values gives no notification.
    template.render = mark({ size: 5 });
    expect(onChange).not.toHaveBeenCalled();
    // The validator rejects 'big', which is logged once, and size takes its default while label
    // stays empty.
    template.render = mark({ size: 'big' });
    expect(onChange).toHaveBeenLastCalledWith({ size: 1, label: '' });
    expect(log).toHaveBeenCalledOnce();
    expect(onDisposedChange).not.toHaveBeenCalled();
    expect(() => properties.subscribe(onChange)).toThrow('does not support multiple subscribers');
    // The error surfaces from the assignment itself, because the template is evaluated again right
    // there.
    expect(() => {
      template.render = () => <p />;
    }).toThrow('Item template must contain an element named test-mark');
  });

  it('follows a template that fails until it has what it reads', () => {
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const template = createTemplate(() => {
      throw new Error('no names yet');
    });
    const properties = engine.resolveProperties(owner, template, 'test-mark', new Set(['label']));
    // Creating the result does not throw; the template's error waits for the first read.
    expect(() => properties.peek()).toThrow('no names yet');
    const onChange = vi.fn();
    properties.subscribe(onChange);
    const names = ko.observable<{ first: string }>();
    template.render = () => h('test-mark', { label: names()!.first });
    expect(onChange).not.toHaveBeenCalled();
    names({ first: 'Ada' });
    // Only the observable engine reacts to the write to names; the plain one needs a new render
    // function to notice.
    if (kind === 'vdom') template.render = () => h('test-mark', { label: 'Ada' });
    expect(onChange).toHaveBeenCalledExactlyOnceWith({ label: 'Ada' });
    if (kind === 'vdom') return;
    // Rendering now fails after a success: the error is logged and the last good values stay. The
    // single log call also shows that the failures before the first success were not logged.
    names(undefined);
    expect(log).toHaveBeenCalledOnce();
    expect(properties.peek()).toEqual({ label: 'Ada' });
    names({ first: 'Eve' });
    expect(onChange).toHaveBeenLastCalledWith({ label: 'Eve' });
  });
});

it('follows observables where it is asked for trackable properties', async () => {
  const customElement = show('<test-mark></test-mark>', 'vdom');
  const options = { customElement, needsTrackableProperties: true };
  const engine = (await Config.__getTemplateEngine(options)) as TemplateEngine;
  const state = {} as { name: string };
  const onChange = vi.fn();
  const unit = ko.observable('kg');
  engine.defineTrackableProperty(state, 'name', 'a', onChange);
  const render = vi.fn(() => <p>{`${state.name} ${unit()}`}</p>);
  const row = engine.execute(owner, createTemplate(render)) as HTMLElement[];
  state.name = 'b';
  unit('t');
  expect(row[0].textContent).toBe('b t');
  expect(onChange).toHaveBeenCalledExactlyOnceWith('b');
  engine.clean(row[0]);
  state.name = 'c';
  // The three renders are 'a kg', 'b kg' and 'b t'; the write of 'c' comes after clean and adds
  // none.
  expect(render).toHaveBeenCalledTimes(3);
});
