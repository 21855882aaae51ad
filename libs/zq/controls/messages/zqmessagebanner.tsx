/** `zq-message-banner`: messages across a section of the page or across all of it. */
import { MessagesContext } from '@kestavo/kestavotorvik-vdom/hooks/UNSAFE_useMessagesContext';
import { MessageBanner as PackBanner } from '@kestavo/kestavotorvik-vdom/UNSAFE_MessageBanner';
import { Component, createRef } from 'preact';
import { Context } from 'zqs/zqcontext';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { type KeyedItem, withDataProvider } from 'zqs/zqdataproviderhandler';
import { type Action, customElement, type DynamicTemplateSlots, Root } from 'zqs/zqvcomponent';

/** What a message of a banner tells. */
export interface BannerMessage {
  /** Gives the message its colour and icon. "none" has neither. Default: "error". */
  severity?: 'error' | 'warning' | 'confirmation' | 'info' | 'none';
  summary?: string;
  detail?: string;
  /** When it happened, as an ISO text. */
  timestamp?: string;
  /** "default" beeps; an address is played. Default: "none". */
  sound?: string;
  /** "off" leaves the closing to the page. By default there is a button. */
  closeAffordance?: 'on' | 'off';
}

/** A message with its key. */
export interface BannerItem {
  key: PageData;
  data: BannerMessage;
}

export interface MessageBannerProps {
  /** The messages. Each has a key, by which it keeps its place while others come and go. */
  data?: DataProvider<unknown, BannerMessage> | null;
  /** Whether the messages belong to a section of the page or to all of it. Default: "section". */
  type?: 'section' | 'page';
  /**
   * The name of the slot whose template shows the details, or a function that gives one for each message. Where it gives
   * none, the details show as a text.
   * @zqmetadata dynamicSlotDef messageTemplates
   */
  detailTemplateValue?: string | ((item: BannerItem) => string | null | undefined);
  /** Templates for the details, each under the name of its slot. */
  messageTemplates?: DynamicTemplateSlots<BannerItem>;
  /** The user wants to close a message. The page takes it out of its data. */
  onZqClose?: Action<BannerItem>;
}

declare global {
  interface TorvikComponents {
    /** Messages across a section of the page or across all of it. */
    'zq-message-banner': { props: MessageBannerProps };
  }
}

const Banner = withDataProvider(PackBanner, 'data');

/** @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('zq-message-banner')
export class MessageBanner extends Component<MessageBannerProps> {
  static override defaultProps = { type: 'section' } satisfies MessageBannerProps;

  readonly #root = createRef<HTMLElement>();
  readonly #surroundings = {
    addBusyState: (description: string) =>
      Context.getContext(this.#root.current!).getBusyContext().addBusyState({ description }),
  };

  override render({ data, type, detailTemplateValue, messageTemplates, onZqClose }: MessageBannerProps) {
    return (
      <Root ref={this.#root}>
        <MessagesContext.Provider value={this.#surroundings}>
          <Banner
            {...this.#surroundings}
            data={data}
            type={type}
            detailRendererKey={detailTemplateValue}
            renderers={messageTemplates}
            onClose={({ key, data: message }: KeyedItem<unknown, BannerMessage>) =>
              onZqClose?.({ key, data: message })
            }
          />
        </MessagesContext.Provider>
      </Root>
    );
  }
}
