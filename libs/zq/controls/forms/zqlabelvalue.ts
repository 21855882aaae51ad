/** `zq-label-value`: a label and a value side by side, in line with the fields of the form around them. */
import { getSlotNodes } from 'zqs/zqbindslots';
import {
  type BaseComponent,
  CustomElementBridge,
  type DefinitionalElementContext,
  type DefinitionalImplementation,
  type MetadataOf,
} from 'zqs/zqcomponentcore';
import { PROVIDED_EDGES } from './field/value-options';
import { _computeStartLabelWidth } from './layout/start-label-width';
import './labels/label-element';

export interface LabelValueProps {
  /** How many columns of a form the pair takes. Default: 1. */
  colspan?: number;
  /** Where the label goes. Default: "inherit", where the labels of the form around it go, else "top". */
  labelEdge?: 'inherit' | 'inside' | 'start' | 'top';
  /** The width of a label at the start, as a style length. Default: "inherit", that of the form around it. */
  labelWidth?: string;
}

declare global {
  interface TorvikComponents {
    /** A label with its value, beside or below each other. */
    'zq-label-value': {
      props: LabelValueProps;
      methods: Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

/** What the pair reads of the custom element around it, which need not be a form. */
interface Enclosing extends HTMLElement {
  labelEdge?: string;
  labelWidth?: string;
  direction?: string;
}

/** Where the label stands and how wide it is now, for what is inside the value. */
const CALCULATED_EDGE = '_calculatedLabelEdge';
const CALCULATED_WIDTH = '_calculatedLabelWidth';

export class zqLabelValue implements DefinitionalImplementation {
  readonly #element: HTMLElement;
  readonly #props: DefinitionalElementContext<LabelValueProps>['props'];
  readonly #labelItem = document.createElement('div');
  readonly #valueItem = document.createElement('div');
  #listening?: AbortController;

  constructor({ element, props }: DefinitionalElementContext<LabelValueProps>) {
    this.#element = element;
    this.#props = props;
  }

  createDOM(): void {
    this.#element.classList.add('zq-label-value');
    this.#labelItem.className = 'zq-label-value-label';
    this.#valueItem.className = 'zq-label-value-value';
    this.#valueItem.style.flex = '1 1 0';
    const label = getSlotNodes(this.#element, 'label');
    // With the comments between the nodes, by which bindings find their place.
    this.#valueItem.append(...this.#element.childNodes);
    this.#labelItem.append(...label);
    this.#element.append(this.#labelItem, this.#valueItem);
  }

  getContentElement(): Element {
    return this.#valueItem;
  }

  /** What is inherited may change. */
  connected(): void {
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const enclosing = this.#findEnclosing();
    for (const property of ['labelEdge', 'labelWidth', 'direction']) {
      enclosing?.addEventListener(`${property}Changed`, () => this.updateDOM(), { signal });
    }
    this.updateDOM();
  }

  disconnected(): void {
    this.#listening?.abort();
  }

  updateDOM(): void {
    const enclosing = this.#findEnclosing();
    const { labelEdge: ownEdge, labelWidth: ownWidth } = this.#props;
    const labelEdge = (ownEdge === 'inherit' ? enclosing?.labelEdge : ownEdge) ?? 'top';
    const startWidth = (ownWidth === 'inherit' ? enclosing?.labelWidth : ownWidth) ?? '33%';
    // A form may have fewer columns than the page wishes for.
    const [, span = this.#props.colspan] = /span (\d+)/.exec(this.#element.style.gridColumn) ?? [];
    const labelWidth = labelEdge === 'start' ? _computeStartLabelWidth(startWidth, Number(span)) : '100%';

    const { classList } = this.#element;
    classList.toggle('zq-formlayout-labels-inline', labelEdge === 'start');
    classList.toggle('zq-form-control-label-inside', labelEdge === 'inside');
    classList.toggle('zq-formlayout-form-across', enclosing?.direction === 'row');
    const { style } = this.#labelItem;
    style.flex = `0 1 ${labelWidth}`;
    style.width = style.maxWidth = labelWidth;
    this.#props.setProperty(CALCULATED_EDGE, labelEdge);
    this.#props.setProperty(CALCULATED_WIDTH, labelWidth);
  }

  /** Setting these is part of a render, and needs no other. */
  handlePropertyChanged(path: string): boolean {
    return path === CALCULATED_EDGE || path === CALCULATED_WIDTH;
  }

  #findEnclosing(): Enclosing | null {
    let ancestor = this.#element.parentElement;
    while (ancestor && !ancestor.localName.includes('-')) ancestor = ancestor.parentElement;
    return ancestor;
  }
}

const properties: MetadataOf<LabelValueProps>['properties'] = {
  colspan: { type: 'number', value: 1 },
  labelEdge: {
    type: 'string',
    enumValues: ['inherit', 'inside', 'start', 'top'],
    value: 'inherit',
    binding: { consume: { name: 'containerLabelEdge' } },
  },
  labelWidth: { type: 'string', value: 'inherit' },
};

const calculated = {
  [CALCULATED_EDGE]: {
    type: 'string',
    binding: {
      provide: [{ name: 'containerLabelEdge' }, { name: 'labelEdge', transform: PROVIDED_EDGES }],
    },
  },
  [CALCULATED_WIDTH]: { type: 'string', binding: { provide: [{ name: 'labelWidth' }] } },
};

CustomElementBridge.register('zq-label-value', {
  metadata: {
    properties: { ...properties, ...calculated },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** What the label names, such as a field. */
      '': {},
      /** The label. */
      label: {},
      /** What the label names. Content without a slot goes there as well. */
      value: {},
    },
    extension: { _CONSTRUCTOR: zqLabelValue },
  },
});
