/** Components whose elements the compiler describes, from their types alone. */
import { Component, render } from 'preact';
import { useState } from 'preact/hooks';
import { expect, it } from 'vitest';
import {
  type Action,
  customElement,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';
import { whenReady } from '../../test/page';
import { show } from './fixtures';

/**
 * The element's interface follows from how these members pair up. `open` with `onOpenChanged`
 * gives a property and an `openChanged` event. `onFlowChanged` has no `flow` prop beside it, yet
 * the element still gets a `flow` property to read. A named Slot is filled by the child whose
 * `slot` attribute matches, and `onZqTurn` becomes the event `zqTurn`.
 */
interface ValveProps {
  open?: boolean;
  onOpenChanged?: PropertyChanged<boolean>;
  onFlowChanged?: ReadOnlyPropertyChanged<string>;
  label?: Slot;
  onZqTurn?: Action<{ times: number }>;
}

interface LampProps {
  tone?: string;
  children?: Slot;
}

declare global {
  interface TorvikComponents {
    'test-compiled-valve': { props: ValveProps; methods: Pick<Valve, 'turn'> };
    'test-compiled-lamp': { props: LampProps };
  }
}

@customElement('test-compiled-valve')
class Valve extends Component<ValveProps> {
  /**
   * With `open` true by default, the first `turn` reports closing, so the test can expect false
   * without setting anything.
   */
  static override defaultProps = { open: true } satisfies ValveProps;

  /**
   * Sets no state of its own but reports through the callbacks, which is how `open` and `flow`
   * change on the element. From the default, `turn(3)` reports open false, then flow 'none', then
   * times 3.
   */
  turn(times: number): void {
    const { open, onOpenChanged, onFlowChanged, onZqTurn } = this.props;
    onOpenChanged?.(!open);
    onFlowChanged?.(open ? 'none' : 'fast');
    onZqTurn?.({ times });
  }

  override render({ label }: ValveProps) {
    return <Root>{label}</Root>;
  }
}

/**
 * Calling the decorator by hand gives back something that also works as a JSX tag, as the last
 * part of its test relies on.
 */
const Lamp = customElement('test-compiled-lamp')(function Lamp({ tone = 'red', children }: LampProps) {
  const [isOn, setOn] = useState(false);
  return (
    <Root title={isOn ? tone : 'off'} onClick={() => setOn(!isOn)}>
      {children}
    </Root>
  );
});

it('has the properties, events, methods and slots that its types tell', async () => {
  const valve = show<HTMLElementTagNameMap['test-compiled-valve']>(
    '<test-compiled-valve><b slot="label">Inlet</b></test-compiled-valve>',
  );
  await whenReady();
  // Both listeners push into one list, so the expected `[false, 3]` also fixes the order: the
  // property change is told before the action.
  const told: unknown[] = [];
  valve.addEventListener('openChanged', ({ detail }) => told.push(detail.value));
  valve.addEventListener('zqTurn', ({ detail }) => told.push(detail.times));
  valve.turn(3);
  await whenReady();
  expect([valve.open, valve.flow, valve.textContent, told]).toEqual([false, 'none', 'Inlet', [false, 3]]);
});

it('may be a function, with defaults and hooks', async () => {
  const lamp = show<HTMLElementTagNameMap['test-compiled-lamp']>(
    '<test-compiled-lamp>A</test-compiled-lamp>',
  );
  await whenReady();
  expect([lamp.tone, lamp.title, lamp.textContent]).toEqual(['red', 'off', 'A']);
  lamp.click();
  await whenReady();
  expect(lamp.title).toBe('red');
  lamp.tone = 'green';
  await whenReady();
  expect(lamp.title).toBe('green');

  const host = show('<main></main>');
  render(<Lamp tone="blue">B</Lamp>, host);
  await whenReady();
  expect(host.innerHTML).toContain('title="off">B</test-compiled-lamp>');
});

it('knows the static members of a class that the decorators of the language give it too early', async () => {
  class Gate extends Component<{ width?: number }> {
    override render() {
      return <Root />;
    }
  }
  const initializers: (() => void)[] = [];
  // Collects the initializers instead of running them, because in the language's own order a class
  // decorator runs before the static fields are set and its initializers run after them.
  const context = { addInitializer: (initialize: () => void) => initializers.push(initialize) };
  customElement('test-compiled-gate')(Gate, context as unknown as ClassDecoratorContext);
  // Plays the part of a static field: absent when the decorator ran, there before the initializers
  // do.
  Object.assign(Gate, { defaultProps: { width: 5 } });
  for (const initialize of initializers) initialize();
  const gate = show('<test-compiled-gate></test-compiled-gate>');
  await whenReady();
  expect(gate).toHaveProperty('width', 5);
});
