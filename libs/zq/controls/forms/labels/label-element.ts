import { CustomElementBridge } from 'zqs/zqcomponentcore';
import type { HelpHints } from '../field/value-options';
import './label-widget';
import type { LabelWidget } from './label-widget';

export interface LabelProps {
  /** The id of the field that the label names. Fields can also name their labels, with `labelled-by`. */
  for?: string;
  /** A help text, and the address of a page that says more. An icon beside the text offers both. */
  help?: HelpHints;
  /** The id for the plain label element inside. Default: that of the element, followed by "|label". */
  labelId?: string;
  /** Whether a mark tells that the field needs a value. Default: false. */
  showRequired?: boolean;
  /** Texts that replace the toolkit's own. */
  translations?: {
    /** The help where none was given as a text. */
    tooltipHelp?: string;
    /** What the mark says. */
    tooltipRequired?: string;
  };
}

declare global {
  interface TorvikComponents {
    /** The label of another element, with its help and whether a value is required. */
    'zq-label': {
      props: LabelProps;
      methods: Pick<LabelWidget, 'getNodeBySubId' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

CustomElementBridge.register('zq-label', {
  metadata: {
    properties: {
      for: { type: 'string' },
      help: {
        type: 'object',
        properties: { definition: { type: 'string|null' }, source: { type: 'string|null' } },
      },
      labelId: { type: 'string' },
      showRequired: { type: 'boolean' },
      translations: {
        type: 'object',
        properties: { tooltipHelp: { type: 'string' }, tooltipRequired: { type: 'string' } },
      },
    },
    methods: { getNodeBySubId: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** The text of the label. */
      '': {},
    },
    extension: {
      _WIDGET_NAME: 'zqLabel',
      _INNER_ELEM: 'label',
      _GLOBAL_TRANSFER_ATTRS: ['accesskey'],
      _WATCHED_ATTRS: ['data-zq-input-id', 'data-zq-set-id'],
    },
  },
});
