/** The compiler does half of this test: what is marked as an error must be one, and nothing else may be. */
import { Component, h, render } from 'preact';
import { expect, it } from 'vitest';
import { CustomElementBridge, type MetadataOf } from 'zqs/zqcomponentcore';
import {
  type CancelableAction,
  customElement,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';
import { whenReady } from './page';

interface ValveProps {
  value?: number;
  mode?: 'open' | 'closed' | number;
  limits?: { low?: number; high?: number } | null;
  format?: (value: number) => string;
  children?: Slot;
  onValueChanged?: PropertyChanged<number>;
  onFlowChanged?: ReadOnlyPropertyChanged<string>;
  onZqBeforeTurn?: CancelableAction<{ by: number }>;
}

declare global {
  interface TorvikComponents {
    'zq-test-valve': { props: ValveProps; methods: Pick<Valve, 'turn'> };
    'zq-test-tag': { props: { text?: string } };
  }
}

const metadata: MetadataOf<ValveProps, Pick<Valve, 'turn'>> = {
  properties: {
    value: { type: 'number', writeback: true },
    mode: { type: 'string|number', enumValues: ['open', 'closed'], value: 'open' },
    limits: { type: 'object', properties: { low: { type: 'number' }, high: { type: 'number' } } },
    format: { type: 'function' },
    flow: { type: 'string', readOnly: true, writeback: true },
  },
  events: { zqBeforeTurn: { cancelable: true } },
  methods: { turn: {} },
  slots: { '': {} },
};

@customElement('zq-test-valve')
class Valve extends Component<ValveProps> {
  static _metadata = metadata;

  turn(by: number): void {
    const { value = 0, onValueChanged, onFlowChanged } = this.props;
    onValueChanged?.(value + by);
    onFlowChanged?.('fast');
  }

  override render() {
    return <Root>{this.props.children}</Root>;
  }
}

it('tells the compiler what an element offers, and offers it', async () => {
  const told: unknown[] = [];
  document.body.innerHTML = '<main data-zq-binding-provider="none"></main>';
  render(
    <zq-test-valve
      value={1}
      title="inlet"
      onvalueChanged={({ detail }) => told.push(detail.value?.toFixed(1))}
    >
      water
    </zq-test-valve>,
    document.querySelector('main')!,
  );
  await whenReady();
  const valve = document.querySelector('zq-test-valve')!;
  valve.addEventListener('flowChanged', ({ detail }) => told.push(detail.value?.toUpperCase()));
  valve.turn(2);
  await whenReady();
  expect([valve.value, valve.flow, valve.title, valve.textContent]).toEqual([3, 'fast', 'inlet', 'water']);
  expect(told).toEqual(['3.0', 'FAST']);
});

/** Only compiled, never called. */
export function misuse(): void {
  const valve = document.createElement('zq-test-valve');
  // @ts-expect-error: another type
  valve.value = 'much';
  // @ts-expect-error: only the component sets it
  valve.flow = 'slow';
  // @ts-expect-error: no such property
  valve.setProperty('speed', 1);
  // @ts-expect-error: another type
  h(Root, null, <zq-test-valve value="much" />);

  const { register } = CustomElementBridge;
  // @ts-expect-error: a property is missing
  register('zq-test-tag', { metadata: { properties: {} } });
  // @ts-expect-error: another type
  register('zq-test-tag', { metadata: { properties: { text: { type: 'number' } } } });
  // @ts-expect-error: no such property
  register('zq-test-tag', { metadata: { properties: { text: { type: 'string' }, size: { type: 'any' } } } });
  // @ts-expect-error: the component reports changes that nobody would write back
  metadata.properties.value = { type: 'number' };
  // @ts-expect-error: the method is missing
  customElement('zq-test-valve')(class extends Component<ValveProps> {});
}
