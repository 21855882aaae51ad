/** `zq-message`: tells people what has happened, alone on a page or among others in `zq-messages`. */
import type { AnimationDetail } from 'zqs/zqanimation';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { type Action, Composite } from 'zqs/zqcomposite';
import type { MessageProps as Properties } from './message-types';
import { MessageViewModel } from './message-view-model';

export type { MessageRecord, MessageTexts } from './message-types';

export interface MessageProps extends Properties {
  /** It has opened. */
  onZqOpen?: Action;
  /** `originalEvent` is what the user did to close the message; a message that closes by itself has none. */
  onZqClose?: Action<{ originalEvent?: Event } | undefined>;
  /** Raised before an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateStart?: Action<AnimationDetail>;
  /** Raised after an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateEnd?: Action<AnimationDetail>;
}

declare global {
  interface TorvikComponents {
    /** A message with its severity, time and detail. */
    'zq-message': { props: MessageProps; methods: Pick<MessageViewModel, 'close'> };
  }
}

const VIEW = `
<div :id="[[containerId]]" :class="[[computedMessageContainerSelectors]]" on-keydown="[[handleKeydown]]">
  <zq-bind-if test="[[computedIconClass]]">
    <span :class="[[computedIconClass]]" aria-hidden="true"></span>
  </zq-bind-if>
  <zq-bind-if test="[[computedIconStyle]]">
    <span class="zq-message-custom-icon" aria-hidden="true"></span>
  </zq-bind-if>
  <div class="zq-message-text-parts">
    <div class="zq-message-header">
      <div class="zq-message-category" tabindex="-1" :title="[[computedCategory() || computedSummary()]]">
        <zq-bind-text value="[[computedCategory() || computedSummary()]]"></zq-bind-text>
      </div>
      <zq-bind-if test="[[formattedTimestamp]]">
        <span class="zq-message-timestamp"><zq-bind-text value="[[formattedTimestamp]]"></zq-bind-text></span>
      </zq-bind-if>
    </div>
    <zq-bind-if test="[[computedCategory() && computedSummary()]]">
      <div class="zq-message-summary"><zq-bind-text value="[[computedSummary]]"></zq-bind-text></div>
    </zq-bind-if>
    <div class="zq-message-detail">
      <zq-bind-slot name="${MessageViewModel._SLOT}">
        <zq-bind-text value="[[computedDetail]]"></zq-bind-text>
      </zq-bind-slot>
    </div>
  </div>
  <zq-bind-if test="[[hasCloseAffordance]]">
    <zq-button :class="[[computedMessageCloseSelectors]]" display="icons" chroming="borderless"
        label="[[computedLabelCloseIcon]]" on-zq-action="[[handleCloseIcon]]">
      <span slot="startIcon" class="zq-component-icon zq-message-close-icon"></span>
    </zq-button>
  </zq-bind-if>
</div>`;

Composite.register('zq-message', {
  view: VIEW,
  viewModel: MessageViewModel,
  metadata: {
    properties: {
      message: {
        type: 'object',
        properties: {
          autoTimeout: { type: 'string|number' },
          category: { type: 'string' },
          closeAffordance: { type: 'string', enumValues: ['defaults', 'none'] },
          detail: { type: 'string' },
          icon: { type: 'string' },
          severity: { type: 'string' },
          sound: { type: 'string' },
          summary: { type: 'string' },
          timestamp: { type: 'string' },
        },
      },
      displayOptions: {
        type: 'object',
        properties: { category: { type: 'string', enumValues: ['auto', 'none'] } },
      },
      translations: {
        type: 'object',
        properties: { categories: { type: 'object' }, labelCloseIcon: { type: 'string' } },
      },
    },
    events: { zqOpen: {}, zqClose: {}, zqAnimateStart: { cancelable: true }, zqAnimateEnd: {} },
    methods: { close: {} },
    slots: {
      /** What the message says in detail, in place of its text. */
      detail: {},
    },
  },
});

/** The element does it all. */
export const zqMessage = {};
