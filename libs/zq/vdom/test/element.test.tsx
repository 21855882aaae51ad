/*
 * Follows an element through its life, mostly with `test-gauge`: attributes and properties become
 * props, changes become events, and methods and actions reach the component. `show` puts markup on
 * the page, `whenReady` waits until the work has settled, and the rendered text or the shared
 * `log` is then compared. `log` and `gauge` are module state: the first is emptied before each
 * test, the second points to the gauge mounted last. Small classes defined inside single tests
 * cover focus, effects, forms and late definition.
 */
import { Component, createRef } from 'preact';
import { useEffect } from 'preact/hooks';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import 'zqs/zqinputtext';
import {
  type CancelableAction,
  customElement,
  type HTMLVComponentElement,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  Root,
} from 'zqs/zqvcomponent';
import { catchPageError } from '../../elements/test/page-errors';
import { whenReady } from '../../test/page';
import { _debounce } from '../scheduling';
import { show } from './fixtures';

interface GaugeProps {
  value?: number;
  mode?: string;
  limits?: { low?: number; high?: number };
  onValueChanged?: PropertyChanged<number>;
  onReadingChanged?: ReadOnlyPropertyChanged<number>;
  onZqBeforeReset?: CancelableAction<{ by: string }>;
}

/**
 * `mode` is redeclared as required, since the default makes it a string even when nobody has set
 * it. `reading` has no prop of its own and is known only through its callback and the metadata.
 */
interface GaugeElement extends HTMLVComponentElement, Omit<GaugeProps, 'mode'> {
  mode: string;
  reading: number;
  summarize(prefix: string): string;
}

const log: string[] = [];
/**
 * Set on mount, this lets a test call the callbacks in the component's props, which the element
 * itself doesn't offer.
 */
let gauge: Gauge;

@customElement('test-gauge')
class Gauge extends Component<GaugeProps> {
  /**
   * Written by hand here: `enumValues` makes the element refuse other words, and the nested
   * `properties` let attributes such as `limits.low` reach a single member.
   */
  static _metadata = {
    properties: {
      value: { type: 'number', writeback: true },
      mode: { type: 'string', enumValues: ['bar', 'dial'] },
      limits: { type: 'object', properties: { low: { type: 'number' }, high: { type: 'number' } } },
      reading: { type: 'number', readOnly: true, writeback: true },
    },
    events: { zqBeforeReset: { cancelable: true, bubbles: true } },
    methods: { summarize: {} },
    extension: { _WRITEBACK_PROPS: ['value', 'reading'], _READ_ONLY_PROPS: ['reading'] },
  };
  static override defaultProps = { mode: 'bar', limits: { low: 1, high: 9 } };

  summarize(prefix: string): string {
    return `${prefix} ${this.props.mode}`;
  }

  override componentDidMount(): void {
    gauge = this;
    log.push('mounted');
  }

  override componentWillUnmount(): void {
    log.push('unmounted');
  }

  override render({ value, mode, limits }: GaugeProps) {
    log.push('rendered');
    // Gives a test a way to make a render fail, by setting the value to NaN.
    if (Number.isNaN(value)) throw new Error('no number');
    return <Root>{`${value} ${mode} ${limits?.low}-${limits?.high}`}</Root>;
  }
}

beforeEach(() => {
  log.length = 0;
});

/**
 * Keeps the details of all the given event types in one list, so their order across types can be
 * checked too.
 */
function recordChanges(element: Element, ...types: string[]): unknown[] {
  const details: unknown[] = [];
  for (const type of types) {
    element.addEventListener(type, (event) => details.push((event as CustomEvent).detail));
  }
  return details;
}

it('makes props of attributes, properties and defaults', async () => {
  const element = show<GaugeElement>('<test-gauge value="5" limits.low="2"></test-gauge>');
  // Taken before anything is set, to show at the end that changing a member copies the default
  // object instead of writing into it.
  const { limits: defaults } = Gauge.defaultProps;
  await whenReady();
  expect(element.textContent).toBe('5 bar 2-9');
  expect(element.mode).toBe('bar');

  element.setProperty('limits.high', 7);
  element.setAttribute('mode', 'dial');
  // Removing the attribute takes the value back to undefined, as there is no default for it, hence
  // the text 'undefined dial 2-7'.
  element.removeAttribute('value');
  await whenReady();
  expect(element.textContent).toBe('undefined dial 2-7');
  expect(element.limits).toEqual({ low: 2, high: 7 });
  expect(defaults).toEqual({ low: 1, high: 9 });
});

it('takes an unchanged attribute text only when the property was set to something else since', async () => {
  const element = show<GaugeElement>('<test-gauge value="5"></test-gauge>');
  await whenReady();
  element.value = 6;
  // The text is the same '5' as before, but the property is 6 by now, so it has to be applied
  // again.
  element.setAttribute('value', '5');
  expect(element.value).toBe(5);
  await whenReady();
  const changes = recordChanges(element, 'valueChanged');
  // Now both text and property are already 5, so no event may follow.
  element.setAttribute('value', '5');
  await whenReady();
  expect(changes).toEqual([]);
});

it('applies what was set before the element was ready, in order and after the attributes', async () => {
  const element = document.createElement('test-gauge') as GaugeElement;
  element.setAttribute('value', '1');
  element.value = 2;
  element.limits = { low: 3, high: 4 };
  // Must come after the whole object is set: low goes from 3 to 0 while high stays 4. The
  // attribute's 1 loses to the property's 2 although both were set early.
  element.setProperty('limits.low', 0);
  show('<section></section>').append(element);
  await whenReady();
  expect(element.textContent).toBe('2 bar 0-4');
});

it('refuses read-only properties and unknown words, but lets the component report any value', async () => {
  // The attribute for a read-only property is ignored without an error, while setting the property
  // throws.
  const element = show<GaugeElement>('<test-gauge reading="3" id="a"></test-gauge>');
  await whenReady();
  expect(element.reading).toBeUndefined();
  expect(() => {
    element.reading = 4;
  }).toThrow("test-gauge with id 'a': Read-only property 'reading' cannot be set.");
  expect(() => {
    element.mode = 'pie';
  }).toThrow("Expected one of the following 'bar,dial'.");

  const changes = recordChanges(element, 'readingChanged');
  // The component's own callback may do what the outside may not, and the event then says
  // 'internal'.
  gauge.props.onReadingChanged?.(4);
  await whenReady();
  expect(element.reading).toBe(4);
  expect(changes).toEqual([{ value: 4, previousValue: undefined, updatedFrom: 'internal' }]);
});

it('tells several changes within one task as one, by the time that the component renders', async () => {
  const element = show<GaugeElement>('<test-gauge value="1"></test-gauge>');
  const changes = recordChanges(element, 'valueChanged', 'limitsChanged');
  await whenReady();
  // Forgets the first render, so that the log at the end shows a single one for all three
  // assignments.
  log.length = 0;
  element.value = 2;
  element.setProperty('limits.low', 0);
  // The 2 set before it is not told: the event goes from 1 straight to 3. It also follows the one
  // for limits, which were set before this last assignment.
  element.value = 3;
  await whenReady();
  expect(changes).toEqual([
    {
      subproperty: { path: 'limits.low', value: 0 },
      value: { low: 0, high: 9 },
      previousValue: { low: 1, high: 9 },
      updatedFrom: 'external',
    },
    { value: 3, previousValue: 1, updatedFrom: 'external' },
  ]);
  expect(log).toEqual(['rendered']);
});

it('asks listeners before an action, and waits for what they accept', async () => {
  const element = show('<test-gauge></test-gauge>');
  await whenReady();
  const listener = vi.fn();
  // Listens on the parent, which works only because the metadata lets the event bubble.
  element.parentElement?.addEventListener('zqBeforeReset', listener);
  const reset = () => gauge.props.onZqBeforeReset?.({ by: 'user' });

  await expect(reset()).resolves.toBeUndefined();
  expect(listener.mock.lastCall?.[0].detail.by).toBe('user');
  // `accept` takes a promise that the action waits for, so its rejection becomes that of the
  // action. Preventing the default rejects as well, but with no reason.
  listener.mockImplementation((event) => event.detail.accept(Promise.reject('locked')));
  await expect(reset()).rejects.toBe('locked');
  listener.mockImplementation((event) => event.preventDefault());
  await expect(reset()).rejects.toBeUndefined();
});

it('calls methods of the component once there is one', async () => {
  const element = show<GaugeElement>('<test-gauge mode="dial"></test-gauge>');
  // Called in the same task as `show`, before the component exists.
  expect(() => element.summarize('a')).toThrow('Cannot access methods before element is upgraded.');
  await whenReady();
  expect(element.summarize('a')).toBe('a dial');
});

it('takes the focus that the page gives it at once, unless people have gone elsewhere', async () => {
  class Search extends Component {
    /**
     * Naming `focus` among the methods puts the component's own in place of the element's native
     * one, so the focus goes to the inner input.
     */
    static _metadata = { methods: { focus: {} } };
    readonly #input = createRef<HTMLInputElement>();

    focus(): void {
      this.#input.current?.focus();
    }

    override render() {
      return (
        <Root>
          <input ref={this.#input} />
        </Root>
      );
    }
  }
  customElement('test-search')(Search);
  const search = show('<test-search></test-search>');
  // There is no input yet, so the wish has to be kept until the component has rendered.
  search.focus();
  await whenReady();
  const input = search.querySelector('input');
  expect(document.activeElement).toBe(input);

  const other = show('<test-search></test-search>');
  input?.blur();
  other.focus();
  // The focus moves to the first input while the second search is still waiting, and its pending
  // request must then be dropped.
  input?.focus();
  await whenReady();
  expect(document.activeElement).toBe(input);
});

it('keeps its component when it moves, and renders anew with its properties when it comes back', async () => {
  const element = show<GaugeElement>('<test-gauge value="1"></test-gauge>');
  await whenReady();
  element.value = 2;
  // Equal to the default, so it changes nothing. The move that follows must not unmount either,
  // which leaves one further render, for the value 2.
  element.mode = 'bar';
  document.body.append(element);
  await whenReady();
  expect(log).toEqual(['rendered', 'mounted', 'rendered']);

  log.length = 0;
  element.remove();
  await whenReady();
  // After a real removal the component is gone, yet the element goes on taking properties and
  // attributes for its next one.
  expect(log).toEqual(['unmounted']);
  expect(element.classList.contains('zq-complete')).toBe(false);
  element.setProperty('limits.low', 5);
  element.setAttribute('mode', 'dial');
  document.body.append(element);
  await whenReady();
  expect(element.textContent).toBe('2 dial 5-9');
  expect(element.classList.contains('zq-complete')).toBe(true);

  element.remove();
  await whenReady();
  // With the attribute gone while the element is off the page, mode falls back from 'dial' to the
  // default 'bar'.
  element.removeAttribute('mode');
  document.body.append(element);
  await whenReady();
  expect(element.textContent).toBe('2 bar 5-9');
});

it('refuses what does not fit when it comes back, and takes all else', async () => {
  const element = show<GaugeElement>('<test-gauge value="1"></test-gauge>');
  await whenReady();
  element.remove();
  await whenReady();
  // No check happens while the element has no component. The error comes on the return to the
  // page, and it must not keep the value 2 from being applied.
  element.mode = 'none';
  element.value = 2;
  const error = await catchPageError('error', () => document.body.append(element));
  expect(String(error)).toContain("Invalid value 'none'");
  await whenReady();
  expect(element.textContent).toBe('2 bar 1-9');
});

it('takes the latest value, also when it left the page before its component was there', async () => {
  const element = document.createElement('test-gauge') as GaugeElement;
  element.value = 1;
  show('<p></p>').append(element);
  // Lets one microtask pass, so the element leaves after its set-up has begun but before it has a
  // component.
  await null;
  element.remove();
  await whenReady();
  document.body.append(element);
  element.value = 2;
  await whenReady();
  expect(element.textContent).toBe('2 bar 1-9');
});

it('mounts no component in an element that left the page before it was created', async () => {
  // With this provider the element waits until someone resolves it, which lets the test remove the
  // element in between.
  const element = show<GaugeElement>('<test-gauge></test-gauge>', 'observable');
  const state = CustomElementUtils.getElementState(element);
  await Promise.resolve();
  element.remove();
  await whenReady();
  // Resolving after the removal must not render anything; only the later return to the page does.
  state?.resolveBindingProvider({ __CleanNode() {} });
  await whenReady();
  expect(log).toEqual([]);
  document.body.append(element);
  await whenReady();
  expect(log).toEqual(['rendered', 'mounted']);
});

it('leaves authored expressions to the binding layer, and takes later texts as they are', async () => {
  const element = show<GaugeElement>('<test-gauge mode="[[mode]]" value="1"></test-gauge>', 'observable');
  const changes = recordChanges(element, 'attribute-changed');
  CustomElementUtils.getElementState(element)?.resolveBindingProvider({ __CleanNode() {} });
  await whenReady();
  // The expression is not taken as a word for mode, so the default stands, and no error is thrown
  // either.
  expect(element.mode).toBe('bar');
  element.setAttribute('value', '2');
  element.setAttribute('title', 'new');
  // The title is missing here because it isn't a property of the component; only the change of
  // `value` is announced.
  expect(changes).toEqual([{ attribute: 'value', value: '2', previousValue: '1' }]);
  element.removeAttribute('mode');
  expect(element.mode).toBe('bar');
  // Once the element is set up, brackets have no special meaning: the text is checked like any
  // other word and refused.
  const error = await catchPageError('error', () => element.setAttribute('mode', '[[other]]'));
  expect(String(error)).toContain("Invalid value '[[other]]'");
});

it('takes properties again after a render that failed', async () => {
  const element = show<GaugeElement>('<test-gauge></test-gauge>');
  await whenReady();
  const error = await catchPageError('error', () => {
    element.value = Number.NaN;
  });
  expect(String(error)).toContain('no number');
  element.value = 3;
  await whenReady();
  expect(element.textContent).toBe('3 bar 1-9');
});

it('keeps the page busy until its component has done what it put off', async () => {
  const done: string[] = [];
  class Lazy extends Component {
    /**
     * Preact ties hooks to the component being rendered, so a class may call them in `render`. The
     * effect sets state, which asks for a second render that `whenReady` has to wait for as well.
     */
    override render(_props: object, { second }: { second?: boolean }) {
      useEffect(() => {
        done.push('effect');
        this.setState({ second: true });
      }, []);
      return <Root>{second && done.push('second render')}</Root>;
    }
  }
  customElement('test-lazy')(Lazy);
  show('<test-lazy></test-lazy>');
  await whenReady();
  expect(done).toEqual(['effect', 'second render']);
});

it('sends with a form what the same key has entered', async () => {
  const sent: string[] = [];
  class Order extends Component<object, { machine: string }> {
    override state = { machine: 'Press' };

    override render() {
      const { machine } = this.state;
      // Closes over the machine of its own render, so it sends the new name only if a render came
      // between the input's change and the submit.
      const send = (event: Event) => {
        event.preventDefault();
        sent.push(machine);
      };
      return (
        <Root>
          <form onSubmit={send}>
            <zq-input-text
              value={machine}
              onvalueChanged={({ detail }) => this.setState({ machine: String(detail.value) })}
            />
          </form>
        </Root>
      );
    }
  }
  customElement('test-order')(Order);
  const order = show('<test-order></test-order>');
  await whenReady();
  await userEvent.fill(order.querySelector('input')!, 'Lathe');
  // The first Enter both commits the text and submits the form. Were the submit handled before the
  // render, the first entry would be 'Press'.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(sent).toEqual(['Lathe', 'Lathe']);
});

it('sends a form also while each render asks for the next', async () => {
  let renders = 0;
  const render = () => {
    renders += 1;
    // Asks for itself again up to 1000 runs, so a flush that went on until nothing was left would
    // reach the limit and fail the test instead of hanging.
    if (renders < 1000) _debounce(render);
  };
  _debounce(render);
  dispatchEvent(new Event('submit'));
  expect(renders).toBeLessThan(1000);
  // Ends the chain: the next run counts past the limit and asks for nothing more, so `whenReady`
  // can finish.
  renders = 1000;
  await whenReady();
});

it('takes over what was set on the element before its class was there', async () => {
  const element = show('<test-late></test-late>');
  // On an element without a class this makes a plain own property. Left there, it would shadow an
  // accessor on the prototype, so the 8 set later checks that it was cleared away.
  Object.assign(element, { value: 7 });
  class Late extends Component<{ value?: number }> {
    static _metadata = { properties: { value: { type: 'number' } } };
    override render({ value }: { value?: number }) {
      return <Root>{value}</Root>;
    }
  }
  customElement('test-late')(Late);
  await whenReady();
  expect(element.textContent).toBe('7');
  Object.assign(element, { value: 8 });
  await whenReady();
  expect(element.textContent).toBe('8');
});
