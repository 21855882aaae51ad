/** `zq-messages`: the place of a page's messages, in its flow or floating above it. */
import 'zqs/zqbindings';
import { Composite } from 'zqs/zqcomposite';
import type { DataProvider } from 'zqs/zqdataprovider';
import { POSITION_METADATA, type PopupPosition } from 'zqs/zqpopupcore';
import type { MessageRecord } from './message-types';
import { MessagesViewModel } from './messages-view-model';
import './zqmessage';

export interface MessagesProps {
  /**
   * The messages. More can stand in the element as `zq-message`. The event "zqClose" tells which one the user has closed,
   * so that the page can take its record out: the next refresh would show it again.
   */
  messages?: DataProvider<unknown, MessageRecord> | null;
  /** Where the messages float above the page. Without it they stand in the page. */
  position?: PopupPosition | null;
  /** How floating messages look and move: across the page, or as small notes in its corner. Default: "general". */
  display?: 'general' | 'notification';
  /** Texts that replace the toolkit's own. */
  translations?: {
    ariaLiveRegion?: Record<string, string>;
    labelLandmark?: string;
  };
}

declare global {
  interface TorvikComponents {
    /** Messages of the page: in their place, as notifications or at the top. */
    'zq-messages': { props: MessagesProps; methods: Pick<MessagesViewModel, 'close' | 'closeAll'> };
  }
}

const VIEW = `
<div :id="[[_messagesContainerId]]" class="zq-messages-container" role="complementary" :aria-label="[[label()]]"
    on-keydown="[[handleKeydown]]">
  <zq-bind-if test="[[$properties.messages]]">
    <zq-bind-for-each data="[[$properties.messages]]">
      <template data-zq-as="item"><zq-message message="[[item.data]]"></zq-message></template>
    </zq-bind-for-each>
  </zq-bind-if>
  <zq-bind-slot></zq-bind-slot>
</div>`;

Composite.register('zq-messages', {
  view: VIEW,
  viewModel: MessagesViewModel,
  metadata: {
    properties: {
      messages: { type: 'object' },
      position: POSITION_METADATA,
      display: { type: 'string', enumValues: ['general', 'notification'] },
      translations: {
        type: 'object',
        properties: { ariaLiveRegion: { type: 'object' }, labelLandmark: { type: 'string' } },
      },
    },
    methods: { close: {}, closeAll: {} },
    slots: {
      /** Messages of the page's own, beside those in `messages`. */
      '': {},
    },
  },
});
