import { FormVariantContext } from '@kestavo/kestavotorvik-vdom/hooks/UNSAFE_useFormVariantContext';
import { CustomElementBridge, type MetadataOf } from 'zqs/zqcomponentcore';
import { PROVIDED_EDGES, type UserAssistanceDensity } from '../field/value-options';
import { zqFormLayout } from './form-layout';

export interface FormLayoutProps {
  /** The most columns that the form has. It has fewer where they would be too narrow. Default: 1. */
  maxColumns?: number;
  /** The number of columns at any width. Default: 0, which lets the width decide. */
  columns?: number;
  /** "row" puts fields side by side, "column" one below the other. Default: that of the theme. */
  direction?: 'row' | 'column';
  /** What happens to a field that spans more columns than its row has left. Default: that of the theme. */
  colspanWrap?: 'wrap' | 'nowrap';
  /** Where the labels of the fields go. Default: that of a form around it, else that of the theme. */
  labelEdge?: 'inside' | 'start' | 'top';
  /** The width of labels at the start of their fields, as a style length. Default: "33%". */
  labelWidth?: string;
  /** Whether a label that is too long takes several lines or is cut. Default: "wrap". */
  labelWrapping?: 'truncate' | 'wrap';
  /** Whether fields that don't say otherwise only show their values. Default: that of a form around it, else false. */
  readonly?: boolean;
  /** How much room the messages and hints of the fields take, except where they choose for themselves. */
  userAssistanceDensity?: UserAssistanceDensity;
  /** How many columns the form takes of one around it. Default: 1. */
  colspan?: number;
}

declare global {
  interface TorvikComponents {
    /** Arranges fields in columns and gives them their labels. */
    'zq-form-layout': { props: FormLayoutProps; methods: { refresh(): void } };
  }
}

const properties: MetadataOf<FormLayoutProps>['properties'] = {
  maxColumns: { type: 'number' },
  columns: { type: 'number' },
  direction: { type: 'string', enumValues: ['row', 'column'] },
  colspanWrap: { type: 'string', enumValues: ['wrap', 'nowrap'] },
  labelEdge: {
    type: 'string',
    enumValues: ['inside', 'start', 'top'],
    binding: {
      consume: { name: 'containerLabelEdge' },
      provide: [{ name: 'containerLabelEdge' }, { name: 'labelEdge', transform: PROVIDED_EDGES }],
    },
  },
  labelWidth: { type: 'string', binding: { provide: [{ name: 'labelWidth' }] } },
  labelWrapping: { type: 'string', enumValues: ['truncate', 'wrap'] },
  readonly: { type: 'boolean', binding: { consume: { name: 'readonly' }, provide: [{ name: 'readonly' }] } },
  userAssistanceDensity: {
    type: 'string',
    enumValues: ['reflow', 'efficient', 'compact'],
    binding: {
      consume: { name: 'userAssistanceDensity' },
      provide: [{ name: 'userAssistanceDensity' }],
    },
  },
  colspan: { type: 'number' },
};

/** Fields of the component pack have their usual look in here, whatever is around the form. */
const packContexts = {
  __zq_private_contexts: {
    type: 'object',
    binding: {
      provide: [{ name: '__zq_private_contexts', default: new Map([[FormVariantContext, 'default']]) }],
    },
  },
};

CustomElementBridge.register('zq-form-layout', {
  metadata: {
    properties: { ...properties, ...packContexts },
    methods: { refresh: {} },
    slots: {
      /** The fields of the form. */
      '': {},
    },
    extension: { _CONSTRUCTOR: zqFormLayout },
  },
});
