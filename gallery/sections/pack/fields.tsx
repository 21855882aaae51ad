/*
 * Lays out the same set of form controls three times, once for each place a label can take, so
 * that their states can be compared. `Field` and `Counter` sit between the page and the controls:
 * they hold the current value, hand it down, and take each edit back through a callback. The
 * element class has no state of its own and just combines the tables with these wrappers.
 */
import { InputNumber, type InputNumberProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_InputNumber';
import { InputPassword } from '@kestavo/kestavotorvik-vdom/UNSAFE_InputPassword';
import { InputText } from '@kestavo/kestavotorvik-vdom/UNSAFE_InputText';
import { TextArea } from '@kestavo/kestavotorvik-vdom/UNSAFE_TextArea';
import { Component, type ComponentType } from 'preact';
import { useState } from 'preact/hooks';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';

declare global {
  interface TorvikComponents {
    'gallery-fields': { props: object };
  }
}

type FieldProps = InputNumberProps & Record<string, unknown>;

/** Keeps what is typed. */
function Field({ of, value = '', ...props }: FieldProps & { of: unknown }) {
  // The `value` prop seeds the state on the first render only. After that the typed text wins,
  // even when the parent passes another value.
  const [text, setText] = useState(value);
  // The controls take different props, so `of` comes in as `unknown` and is cast. The compiler
  // therefore does not check whether a prop suits the control that was chosen.
  const FieldType = of as ComponentType<FieldProps>;
  return <FieldType {...props} value={text} onInput={(detail) => setText(detail.value)} />;
}

function Counter(props: FieldProps) {
  // Needs a numeric `value`: '3' becomes 3, while no value at all would give NaN.
  const [count, setCount] = useState(Number(props.value));
  // State is a number but the control wants a string, hence the conversions both ways. Text that
  // is empty or not a number counts as 0. From 3, a step gives 4 or 2, and at 0 the decrease
  // button is switched off.
  return (
    <InputNumber
      {...props}
      value={String(count)}
      onInput={({ value }) => setCount(Number(value) || 0)}
      onStep={({ direction }) => setCount(count + (direction === 'increase' ? 1 : -1))}
      isDecreaseDisabled={count <= 0}
    />
  );
}

/**
 * The first part ends the label and is also the key among its siblings, so it must stay unique.
 * The second part is spread after the common props and would override them.
 */
const STATES: [string, Partial<FieldProps>][] = [
  ['', {}],
  ['filled', { value: 'Press 4' }],
  ['help', { value: 'Press 4', assistiveText: 'As it stands on the plate.', helpSourceLink: '#help' }],
  ['required', { isRequired: true, isRequiredShown: true }],
  ['invalid', { value: 'Press', messages: [{ severity: 'error', detail: 'There are several presses.' }] }],
  ['warning', { value: 'Press 9', messages: [{ severity: 'warning', detail: 'It is out of service.' }] }],
  ['disabled', { value: 'Press 4', isDisabled: true }],
  ['read-only', { value: 'Press 4', isReadonly: true }],
  ['loading', { value: 'Press 4', isLoading: true }],
];

/**
 * `as const` keeps the literal types; without it the elements would widen to `string`.
 */
const EDGES = ['inside', 'top', 'start'] as const;

/** @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('gallery-fields')
export class Fields extends Component<object> {
  override render() {
    return (
      <Root>
        {EDGES.map((labelEdge) => (
          <section key={labelEdge}>
            <h2>Label {labelEdge}</h2>
            <div class="states">
              {STATES.map(([name, state]) => (
                <Field key={name} of={InputText} label={`Machine ${name}`} labelEdge={labelEdge} {...state} />
              ))}
              <Field
                of={InputText}
                label="Order"
                labelEdge={labelEdge}
                prefix="No."
                hasClearIcon="conditionally"
                maxLength={8}
              />
              <Field of={InputPassword} label="Password" labelEdge={labelEdge} value="secret" />
              <Field of={InputPassword} label="Password" labelEdge={labelEdge} value="secret" isReadonly />
              <Counter label="Parts" labelEdge={labelEdge} value="3" suffix="pieces" />
              <Field of={TextArea} label="Remarks" labelEdge={labelEdge} maxLength={200} maxRows={-1} />
              <Field
                of={TextArea}
                label="Remarks"
                labelEdge={labelEdge}
                value={'The first line\nand the second'}
                isReadonly
              />
            </div>
          </section>
        ))}
      </Root>
    );
  }
}

export const view = '<gallery-fields></gallery-fields>';

export default class PackFields {}
