/*
 * Renders forms with Preact into a real page in the browser and checks what a reader meets there:
 * rows, labels, focus, and the state that fields take from the form around them. The show helper
 * fills a form generator with five fields and hands it to showTree, which mounts a tree in a fresh
 * container and waits until the page is ready; tests with markup of their own call showTree
 * directly. Rows are told by pixel positions, so the width of the container decides them. Later
 * changes render into the same root, which updates the mounted tree.
 */
import { type ComponentChild, type ComponentProps, render } from 'preact';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqformlayout';
import 'zqs/zqlabelvalue';
import 'zqs/zqvcomponent';
import { VFormGenerator } from 'zqs/zqvformgenerator';
import { whenReady } from '../../../test/page';
import { VLabeler } from '../layout/labelers';
import './plain-field';

declare module 'preact' {
  namespace JSX {
    interface IntrinsicElements {
      'zq-c-field': { labelEdge?: string; labelHint?: string };
    }
  }
}

const field = (labelHint: string, colspan = 1) => <zq-plain-field labelHint={labelHint} colspan={colspan} />;

async function showTree(tree: ComponentChild, width = 1000) {
  const root = document.createElement('div');
  // Becomes the attribute data-zq-binding-provider, and is set before rendering so that elements
  // find it around them as soon as they connect.
  root.dataset.zqBindingProvider = 'vdom';
  root.style.width = `${width}px`;
  document.body.append(root);
  render(tree, root);
  await whenReady();
  return root;
}

/**
 * Props of the test are spread last and so win over the defaults: labelEdge 'start' replaces
 * 'top', and formControls replace the five fields altogether.
 */
function show(props: Partial<ComponentProps<typeof VFormGenerator>>, width?: number) {
  const formControls = ['A', 'B', 'C', 'D', 'E'].map((text) => field(text));
  return showTree(<VFormGenerator formControls={formControls} labelEdge="top" {...props} />, width);
}

/** How many fields each row has. */
function readRows(root: HTMLElement): string {
  const rows = new Map<number, number>();
  for (const input of root.querySelectorAll('input')) {
    // Tops are compared exactly, so inputs that differ by a fraction of a pixel count as two rows.
    // A Map keeps the order of insertion: tops of 10, 10, 10, 50 and 50 read as '3 2'.
    const { top } = input.getBoundingClientRect();
    rows.set(top, (rows.get(top) ?? 0) + 1);
  }
  return [...rows.values()].join(' ');
}

// All at 1000 pixels. A maximum of 4 gives only 3 columns here, so it is a ceiling and not a
// promise, while a fixed 2 holds even where the maximum is higher.
it.each([
  ['as many columns as fit', { maxColumns: 4 }, '3 2'],
  ['a fixed number', { columns: 2, maxColumns: 4 }, '2 2 1'],
  ['one column without a maximum', {}, '1 1 1 1 1'],
  ['one column downwards', { direction: 'column', maxColumns: 4 }, '1 1 1 1 1'],
] as const)('makes %s', async (_, props, rows) => {
  const root = await show(props);
  await vi.waitFor(() => expect(readRows(root)).toBe(rows));
});

it('follows its width while somebody types, and names each field by the label beside or above it', async () => {
  const root = await show({ maxColumns: 2, labelEdge: 'start' });
  await vi.waitFor(() => expect(readRows(root)).toBe('2 2 1'));
  const [element] = root.querySelectorAll('zq-plain-field');
  const [label] = root.querySelectorAll('zq-label');
  expect([element.labelledBy, label.querySelector('label')?.htmlFor]).toEqual([
    label.id,
    element.querySelector('input')?.id,
  ]);
  const input = root.querySelectorAll('input')[3];
  input.focus();
  // Set without an input event, so the text lives in this element alone and a rebuilt field would
  // lose it.
  input.value = 'Press';
  root.style.width = '300px';
  await vi.waitFor(() => expect(readRows(root)).toBe('1 1 1 1 1'));
  expect(root.querySelectorAll('input')[3]).toBe(input);
  expect([input.value, document.activeElement]).toEqual(['Press', input]);
});

it.each(['top', 'start'])(
  'keeps the fields of a row in line, however long their labels are: %s',
  async (labelEdge) => {
    const formControls = [field('What happened before the press stood still'.repeat(9)), field('Line')];
    const root = await show({ columns: 2, labelEdge, formControls });
    const tops = [...root.querySelectorAll('input')].map((input) => input.getBoundingClientRect().top);
    expect(tops[0]).toBe(tops[1]);
  },
);

it.each(['top', 'start'])('cuts a long label where the page asks for it: %s', async (labelEdge) => {
  const formControls = [field('What happened before the press stood still'.repeat(3)), field('Line')];
  const root = await show({ columns: 2, labelEdge, formControls, labelWrapping: 'truncate' });
  const [long, short] = [...root.querySelectorAll('label')].map((label) => label.offsetHeight);
  expect(long).toBe(short);
});

it('keeps room for a line below each field of an efficient form', async () => {
  const root = await show({ userAssistanceDensity: 'efficient' });
  const rooms = [...root.querySelectorAll<HTMLElement>('.zq-user-assistance-inline-container')];
  expect(rooms).toHaveLength(5);
  for (const { offsetHeight } of rooms) expect(offsetHeight).toBeGreaterThan(0);
});

it.each(['top', 'start'])('puts one label before several fields: %s', async (labelEdge) => {
  const root = await showTree(
    <VLabeler labelEdge={labelEdge} labelText="From and to">
      <zq-plain-field id="from" />
      <zq-plain-field />
    </VLabeler>,
  );
  const [label, ...others] = root.querySelectorAll('zq-label');
  const [first] = root.querySelectorAll('zq-plain-field');
  expect([label.textContent, others.length, first.labelledBy]).toEqual(['From and to', 0, label.id]);
  // The result is a bit mask; being equal to this single flag also rules out that the label
  // contains the field.
  expect(label.compareDocumentPosition(first)).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
});

it('leaves the label to a field of the component pack', async () => {
  const wrapped = (
    <div>
      <zq-c-field />
    </div>
  );
  // The hint goes on the props of the outer div, yet has to arrive at the pack field inside it,
  // and no zq-label may be made for it.
  const root = await show({
    formControls: [Object.assign(wrapped, { props: { ...wrapped.props, labelHint: 'City' } })],
  });
  const [packField] = root.querySelectorAll('zq-c-field');
  expect([packField.getAttribute('labelHint'), root.querySelector('zq-label')]).toEqual(['City', null]);
});

it('lets fields follow the form around them, but for what the page has them do', async () => {
  const showForm = (form: ComponentProps<'zq-form-layout'>, own?: boolean) => (
    <zq-form-layout {...form}>
      <zq-plain-field labelHint="Line" />
      <zq-plain-field labelHint="Shift" readonly={own} />
    </zq-form-layout>
  );
  const root = await showTree(showForm({ labelEdge: 'top', readonly: true }, false));
  const fields = [...root.querySelectorAll('zq-plain-field')];
  const getStates = () => fields.map(({ labelEdge, readonly }) => `${labelEdge} ${readonly}`);
  // With labels at the top the form makes them and tells the fields 'provided'; 'inside' reaches
  // them as it is.
  expect(getStates()).toEqual(['provided true', 'provided false']);
  expect(root.querySelectorAll('zq-label')).toHaveLength(2);
  // Applied one after another to the same tree. A field's own readonly wins both ways; the third
  // step takes it away, and the field must go back to following the form, which the fourth
  // confirms by turning it on again.
  const changes: [ReturnType<typeof showForm>, string[]][] = [
    [showForm({ labelEdge: 'inside', readonly: true }, true), ['inside true', 'inside true']],
    [showForm({ labelEdge: 'inside', readonly: false }, true), ['inside false', 'inside true']],
    [showForm({ labelEdge: 'inside', readonly: false }), ['inside false', 'inside false']],
    [showForm({ labelEdge: 'inside', readonly: true }), ['inside true', 'inside true']],
  ];
  for (const [form, states] of changes) {
    render(form, root);
    await whenReady();
    expect(getStates()).toEqual(states);
  }
});

it('lets people go on to the next field of a form that is only read while it saves', async () => {
  const showForm = (isSaving: boolean) => (
    <zq-form-layout readonly={isSaving}>
      {field('Line')}
      {field('Shift')}
    </zq-form-layout>
  );
  const root = await showTree(showForm(false));
  const [line, shift] = root.querySelectorAll('input');
  line.focus();
  // Runs between the two focus changes: the first input has lost the focus and the second does not
  // have it yet. Inputs replaced or disabled by this render would leave Tab without its target.
  line.addEventListener('blur', () => render(showForm(true), root));
  await userEvent.tab();
  await whenReady();
  expect(root.querySelector('zq-plain-field')!.readonly).toBe(true);
  render(showForm(false), root);
  expect(document.activeElement).toBe(shift);
});

it('hands what a form says on to the forms in it, and leaves the label to a field that stands apart', async () => {
  const showForm = (form: ComponentProps<'zq-form-layout'>) => (
    <zq-form-layout {...form}>
      <zq-form-layout>{field('Line')}</zq-form-layout>
      <div>
        {field('Shift')}
        <button type="button">Find</button>
      </div>
    </zq-form-layout>
  );
  const root = await showTree(showForm({ labelEdge: 'top', readonly: true }));
  const getStates = () =>
    [...root.querySelectorAll('zq-plain-field')].map(({ labelEdge, readonly }) => `${labelEdge} ${readonly}`);
  // Line gets both settings through an inner form that says nothing. Shift sits in a div and not
  // directly in the form, so it keeps its label inside, but is still read-only.
  expect(getStates()).toEqual(['provided true', 'inside true']);
  expect([...root.querySelectorAll('.zq-form > zq-label')].map(({ textContent }) => textContent)).toEqual([
    'Line',
  ]);
  render(showForm({ labelEdge: 'inside', readonly: false }), root);
  await whenReady();
  expect(getStates()).toEqual(['inside false', 'inside false']);
});

it('puts a value that comes late beside its label, in its place', async () => {
  const showValue = (value?: string) => (
    <zq-label-value>
      <b slot="label">Total</b>
      {value && <i>{value}</i>}
      <u> min</u>
    </zq-label-value>
  );
  const root = await showTree(showValue());
  render(showValue('42'), root);
  // The value is inserted between label and unit; appended at the end it would read ' min42'.
  expect(root.querySelector('.zq-label-value-value')?.textContent).toBe('42 min');
  render(showValue(), root);
  expect(root.textContent).toBe('Total min');
});
