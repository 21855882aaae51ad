/*
 * Shows messages in two ways. Banners read from observable arrays in the page class, through data
 * providers, so adding to or removing from an array is enough to change them. The toasts keep
 * their messages in component state, and the page reaches them by calling a method on the element.
 * Closing goes the other way: the banner or toast reports a key, and the owner of the list takes
 * that message out.
 */
import { type MessageItem, MessageToast } from '@kestavo/kestavotorvik-vdom/UNSAFE_MessageToast';
import ko from 'knockout';
import { Component } from 'preact';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton2';
import 'zqs/zqinputtext';
import type { BannerItem, BannerMessage } from 'zqs/zqmessagebanner';
import 'zqs/zqmessagebanner';
import 'zqs/zqmessages';
import { customElement, Root } from 'zqs/zqvcomponent';

declare global {
  // `add` is listed beside the props because the page calls it on the element.
  interface TorvikComponents {
    'gallery-toasts': { props: object; methods: Pick<Toasts, 'add'> };
  }
}

/**
 * Keeps its messages itself.
 * @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"]
 */
@customElement('gallery-toasts')
export class Toasts extends Component<object, { messages: MessageItem[] }> {
  override state: { messages: MessageItem[] } = { messages: [] };

  /** Tells of another order. */
  add(): void {
    // The updater form sees the newest list, so two calls in quick succession still get different
    // keys.
    this.setState(({ messages }) => {
      // One more than the last key, or 1 when the list is empty. New messages go to the end, so
      // the last key is the highest and the new one cannot clash: after 1 and 3 comes 4.
      const key = Number(messages.at(-1)?.key ?? 0) + 1;
      const data = { severity: 'confirmation', summary: `Order ${key} is ready` } as const;
      return { messages: [...messages, { key, data }] };
    });
  }

  override render(_: object, { messages }: { messages: MessageItem[] }) {
    return (
      <Root>
        <MessageToast
          data={messages}
          position="bottom-end"
          onClose={({ key }) => this.setState({ messages: messages.filter((item) => item.key !== key) })}
        />
      </Root>
    );
  }
}

export const view = `
<zq-message-banner type="page" data="[[pageData]]" on-zq-close="[[close]]"></zq-message-banner>
<h2>Across the page, in a section and above it</h2>
<div class="states">
  <zq-button-2 label="Page message" on-click="[[() => add(page)]]"></zq-button-2>
  <zq-button-2 label="Section message" on-click="[[() => add(section)]]"></zq-button-2>
  <zq-button-2 label="Toast" on-click="[[toast]]"></zq-button-2>
  <zq-button-2 label="Ten changes a second" on-click="[[hurry]]"></zq-button-2>
  <zq-input-text label-hint="Work here, and press F6"></zq-input-text>
</div>
<zq-message-banner data="[[sectionData]]" detail-template-value="[[chooseDetail]]" on-zq-close="[[close]]">
  <template slot="link" data-zq-as="item">
    <span>See <a href="#plan"><zq-bind-text value="[[item.data.detail]]"></zq-bind-text></a>.</span>
  </template>
</zq-message-banner>
<zq-messages messages="[[olderData]]"></zq-messages>
<gallery-toasts></gallery-toasts>`;

type Row = BannerMessage & { id: number };

/**
 * Ids must be unique, as they are the keys of the providers.
 */
const ROWS: Row[] = [
  { id: 1, severity: 'error', summary: 'Press 4 stands still', detail: 'The safety door is open.' },
  { id: 2, severity: 'warning', summary: 'Oil is low', detail: 'There is enough for two hours.' },
  { id: 3, severity: 'confirmation', summary: 'The report was sent', closeAffordance: 'off' },
  {
    id: 4,
    severity: 'info',
    summary: 'New shift plan',
    detail: 'the plan',
    timestamp: '2026-12-01T08:30:00Z',
  },
  { id: 5, severity: 'none', summary: 'Nothing special' },
];

export default class PackMessages {
  /**
   * Starts at 5, so the first message added gets id 6. Both lists draw from this one counter,
   * which keeps their ids apart.
   */
  #count = ROWS.length;
  readonly page = ko.observableArray<Row>([ROWS[0]]);
  /**
   * A copy, because an observable array works on the very array it is given; otherwise pushing and
   * removing would change `ROWS`.
   */
  readonly section = ko.observableArray<Row>([...ROWS]);
  readonly pageData = new ArrayDataProvider(this.page, { keyAttributes: 'id' });
  readonly sectionData = new ArrayDataProvider(this.section, { keyAttributes: 'id' });
  readonly olderData = new ArrayDataProvider([{ id: 1, severity: 'info', summary: 'One of zq-messages' }], {
    keyAttributes: 'id',
  });

  /**
   * 'link' names the template slot in the view. Of the initial rows just number 4 has a timestamp
   * and uses it.
   */
  readonly chooseDetail = ({ data }: BannerItem) => (data.timestamp ? 'link' : null);

  add(list: ko.ObservableArray<Row>): void {
    const id = ++this.#count;
    list.push({ id, severity: 'info', summary: `Order ${id} is ready`, detail: 'It waits in hall 2.' });
  }

  /**
   * Does nothing if the element is not in the document.
   */
  readonly toast = () => document.querySelector('gallery-toasts')?.add();

  readonly close = ({ detail }: CustomEvent<BannerItem>) => {
    // The event gives a key but not the list, so both are searched. Row 1 starts in both, and
    // closing it in one banner removes it from the other too.
    for (const list of [this.page, this.section]) list.remove(({ id }) => id === detail.key);
  };

  /** Messages change while people read and close them. */
  readonly hurry = () => {
    const timer = setInterval(() => {
      // Leaving the page is noticed by the absence of the toasts element, which ends the timer.
      if (!document.querySelector('gallery-toasts')) clearInterval(timer);
      const [first, ...others] = this.section();
      // Moves the first row to the end under its old id: 1, 2, 3 becomes 2, 3, 1. Assigning a
      // whole new array tells subscribers once per tick. `| 0` cuts the fraction off the time.
      this.section([...others, { ...first, summary: `${first?.severity} at ${performance.now() | 0}` }]);
    }, 100);
  };
}
