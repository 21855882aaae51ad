/*
 * Tests the banner element in a browser page, from its data to the alerts it renders. makePage
 * supplies an observable array, a data provider over it and a close handler; each test binds
 * markup to these and reads the alerts back through getTexts. Changes reach the page
 * asynchronously, so the tests wait or poll before they look.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { Logger } from 'zqs/zqlogger';
import type { BannerItem, BannerMessage } from 'zqs/zqmessagebanner';
import 'zqs/zqmessagebanner';
import { bind, switchLocale, whenReady } from '../../../test/page';

type Row = BannerMessage & { id: number };

const getTexts = () => [...document.querySelectorAll('[role="alert"]')].map((message) => message.textContent);

function makePage(rows: Row[]) {
  const messages = ko.observableArray(rows);
  return {
    messages,
    data: new ArrayDataProvider(messages, { keyAttributes: 'id' }),
    close: vi.fn(({ detail }: CustomEvent<BannerItem>) => {
      // The banner only reports the wish to close; the row goes because this handler removes the
      // one whose id equals the event's key.
      messages.remove(({ id }) => id === detail.key);
    }),
  };
}

it('shows the messages of its data until the page takes them out', async () => {
  const rows: Row[] = [
    { id: 1, severity: 'warning', summary: 'Oil is low', detail: 'For two hours.' },
    { id: 2, summary: 'Stays', closeAffordance: 'off' },
  ];
  const page = makePage(rows);
  await bind('<zq-message-banner data="[[data]]" on-zq-close="[[close]]"></zq-message-banner>', page);
  expect(getTexts()).toEqual(['Oil is lowFor two hours.', 'Stays']);
  // The cast is needed because 'fatal' is not among the declared severities.
  page.messages.push({ id: 3, severity: 'fatal' as 'error', summary: 'New' });
  await whenReady();
  expect(getTexts()).toHaveLength(3);
  expect(document.querySelectorAll('.zq-message-error')).not.toHaveLength(0);

  const buttons = document.querySelectorAll('zq-message-banner button');
  // Three messages give two buttons, as the one with id 2 has closeAffordance 'off'.
  expect(buttons).toHaveLength(2);
  await userEvent.click(buttons[0]);
  expect(page.close.mock.calls[0][0].detail).toMatchObject({ key: 1, data: { summary: 'Oil is low' } });
  await expect.poll(getTexts).toEqual(['Stays', 'New']);
  await whenReady();
});

it('speaks the language that the page has switched to before it is bound', async () => {
  document.body.innerHTML = '<zq-message-banner data="[[data]]"></zq-message-banner>';
  // The markup is still unbound here, so the banner first renders after the switch.
  await switchLocale('de');
  ko.applyBindings(makePage([{ id: 1 }]), document.body);
  await whenReady();
  expect(document.querySelector('zq-message-banner button')).toHaveProperty('title', 'Schließen');
  // Knockout refuses to bind an element twice, so the bindings made by hand are released.
  ko.cleanNode(document.body);
});

it('shows details by the page’s templates, and as texts where there is none', async () => {
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  const page = makePage([
    { id: 1, detail: 'plan' },
    { id: 2, detail: 'plain' },
    { id: 3, detail: 'misnamed' },
  ]);
  // Indexed by key, so the first entry is unused: 1 finds the 'link' template, 2 gets null and
  // shows text, 3 names no slot and shows text after an error is logged.
  const names = ['', 'link', null, 'lnik'];
  const choose = ({ key }: BannerItem) => names[key as number];
  await bind(
    `<zq-message-banner data="[[data]]" detail-template-value="[[choose]]">
      <template slot="link" data-zq-as="item"><a href="#"><zq-bind-text value="[[item.data.detail]]"></zq-bind-text></a></template>
    </zq-message-banner>`,
    { ...page, choose },
  );
  expect(getTexts()).toEqual(['plan', 'plain', 'misnamed']);
  expect(document.querySelector('zq-message-banner a')?.textContent).toBe('plan');
  const text = 'lnik is not a valid template name for the message with key=3';
  expect(log.mock.calls.flat()).toContainEqual(expect.objectContaining({ message: text }));
});
