import { CONTEXT_ATTR } from 'zqs/zqattributes';
import type { DefinitionalElementContext, DefinitionalImplementation } from 'zqs/zqcomponentcore';
import { clamp } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { findForm } from '../field/form-options';
import { placeCells } from './cell-places';
import type { FormLayoutProps } from './form-layout-element';
import { type FormControlElement, GENERATED_ATTR, LayoutLabels } from './layout-labels';
import { _computeStartLabelWidth, getFormTheme } from './start-label-width';

/** The classes of the form that mirror properties, with the value that each stands for. */
const STATE_CLASSES = {
  readonly: ['zq-enabled', false],
  userAssistanceDensity: ['zq-efficient', 'efficient'],
  labelWrapping: ['zq-formlayout-labels-nowrap', 'truncate'],
} as const;

/** What the page changes to show or hide a field. */
const VISIBILITY = { attributes: true, attributeFilter: ['hidden', 'style'] };

/**
 * Lays out the fields of a form in columns. The elements of the page stay siblings in their order, so that bindings
 * between them go on working and nothing loses the focus: a grid places them.
 */
export class zqFormLayout implements DefinitionalImplementation {
  readonly #element: HTMLElement;
  readonly #props: DefinitionalElementContext<FormLayoutProps>['props'];
  readonly #form = document.createElement('div');
  readonly #labels = new LayoutLabels(() => this.#updateSoon());
  readonly #observer = new MutationObserver(() => this.updateDOM());
  #columns = 1;
  #isUpdating = false;

  constructor({ element, props }: DefinitionalElementContext<FormLayoutProps>) {
    this.#element = element;
    this.#props = props;
  }

  static getDynamicDefaults(element: Element) {
    const { labelEdge, direction, colspanWrap } = getFormTheme();
    const outer = findForm(element);
    return {
      labelEdge: outer?.labelEdge ?? labelEdge,
      readonly: outer?.readonly,
      userAssistanceDensity: outer?.userAssistanceDensity,
      direction,
      colspanWrap,
    };
  }

  createDOM(): void {
    this.#element.classList.add('zq-form-layout');
    this.#form.className = 'zq-form';
    // Set before the content comes, whose busy states belong here.
    for (const name of [CONTEXT_ATTR, 'data-zq-internal', GENERATED_ATTR]) this.#form.setAttribute(name, '');
    this.#form.append(...this.#element.childNodes);
    this.#element.append(this.#form);
  }

  updateDOM(): void {
    for (const name of Object.keys(STATE_CLASSES)) this.#showState(name);
    // A page that fills the element anew throws the form out, too.
    if (this.#form.parentNode !== this.#element) {
      this.#form.replaceChildren();
      this.#element.append(this.#form);
    }
    // What the page adds to the element belongs into the form.
    this.#form.append(...[...this.#element.childNodes].filter((node) => node !== this.#form));
    for (const child of this.#form.children) this.#observer.observe(child, VISIBILITY);
    const controls = this.#getControls();
    this.#columns = this.#countColumns(this.#element.clientWidth);
    this.#labels.follow(controls);
    this.#place(controls);
    // The changes made here need no further look.
    this.#observer.takeRecords();
  }

  handlePropertyChanged(path: string): boolean {
    // Where the form stands is for the one around it to say.
    return path === 'colspan' || this.#showState(path);
  }

  connected(): void {
    for (const target of [this.#element, this.#form]) this.#observer.observe(target, { childList: true });
    DomUtils.addResizeListener(this.#element, this.#handleResize, 0, true);
    // Fields may have come and gone meanwhile.
    this.updateDOM();
  }

  disconnected(): void {
    this.#observer.disconnect();
    DomUtils.removeResizeListener(this.#element, this.#handleResize);
  }

  /** Answers false for a property that has no class. */
  #showState(name: string): boolean {
    if (!Object.hasOwn(STATE_CLASSES, name)) return false;
    const property = name as keyof typeof STATE_CLASSES;
    const [className, value] = STATE_CLASSES[property];
    this.#form.classList.toggle(className, (this.#props[property] ?? false) === value);
    return true;
  }

  /** What doesn't show, such as a template or a field that the page has hidden, takes no place and has no label. */
  #getControls(): FormControlElement[] {
    const children = [...this.#form.children] as FormControlElement[];
    const shown = children.filter(
      (child) => !child.hasAttribute(GENERATED_ATTR) && getComputedStyle(child).display !== 'none',
    );
    const labels = shown.map(findOwnLabel);
    return shown.filter((child) => !labels.includes(child));
  }

  readonly #handleResize = (width: number) => {
    if (this.#countColumns(width) !== this.#columns) this.updateDOM();
  };

  /** @param width pixels */
  #countColumns(width: number): number {
    const { direction, columns = 0, maxColumns = 1 } = this.#props;
    if (direction === 'column') return 1;
    if (columns >= 1) return Math.floor(columns);
    if (maxColumns <= 1) return 1;
    const { columnWidth, columnGap } = getComputedStyle(this.#form);
    const [narrowest, gap] = [columnWidth, columnGap].map(DomUtils.getCSSLengthAsFloat);
    const fitting = narrowest > 0 ? Math.floor((width + gap) / (narrowest + gap)) : maxColumns;
    return clamp(fitting, 1, Math.floor(maxColumns));
  }

  /** Once for all fields that change together, such as when the labels of the form move. */
  #updateSoon(): void {
    if (this.#isUpdating) return;
    this.#isUpdating = true;
    queueMicrotask(() => {
      this.#isUpdating = false;
      this.updateDOM();
    });
  }

  /** Each row of the form has two in the grid: one for the labels and one for their fields. */
  #place(controls: readonly FormControlElement[]): void {
    const { labelEdge, labelWidth = '33%', colspanWrap } = this.#props;
    const spans = controls.map(({ colspan }) => colspan);
    this.#form.classList.toggle('zq-formlayout-labels-inline', labelEdge === 'start');
    this.#form.style.gridTemplateColumns = `repeat(${this.#columns}, minmax(0, 1fr))`;
    placeCells(spans, this.#columns, colspanWrap === 'wrap').forEach(({ row, column, span }, index) => {
      const control = controls[index];
      const label = this.#labels.get(control) ?? findOwnLabel(control);
      const controlRow = 2 * row + 2;
      setArea(
        control,
        hasLabelOnTop(control, labelEdge) ? `${controlRow - 1} / span 2` : controlRow,
        column,
        span,
      );
      const isAtStart = label !== undefined && labelEdge === 'start';
      const width = isAtStart ? _computeStartLabelWidth(labelWidth, span) : '';
      control.style.marginInlineStart = width;
      if (!label) return;
      setArea(label, isAtStart ? controlRow : controlRow - 1, column, span);
      label.style.width = width;
    });
    // Their labels depend on those of this form, and on the columns that they have got.
    const inner = this.#form.querySelectorAll<FormControlElement>('zq-form-layout, :scope > zq-label-value');
    for (const element of inner) element.refresh?.();
  }
}

/** The label that the page itself has put right before a field, in place of a hint. */
function findOwnLabel(field: FormControlElement): HTMLElement | undefined {
  const { id, labelHint, previousElementSibling: label } = field;
  return id && !labelHint && label?.matches('zq-label') && label.for === id ? label : undefined;
}

/** A pair of label and value has its label inside. On top of the value, that stands in the row for labels. */
function hasLabelOnTop({ localName, labelEdge }: FormControlElement, formEdge?: string): boolean {
  const isInherited = !labelEdge || labelEdge === 'inherit';
  return localName === 'zq-label-value' && (isInherited ? formEdge : labelEdge) === 'top';
}

function setArea({ style }: HTMLElement, row: number | string, column: number, span: number): void {
  style.gridRow = String(row);
  style.gridColumn = `${column + 1} / span ${span}`;
}
