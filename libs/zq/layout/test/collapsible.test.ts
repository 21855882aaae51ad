/*
 * Runs the collapsible section in a real browser and compares what users and assistive technology
 * get with what the page is told. Most tests build a bound page through show(), act on the section
 * by pointer, keyboard or property, and then compare its state or the events recorded so far.
 * Opening and closing finish later than the call that starts them, so tests await whenReady()
 * before they look at the outcome. Where a check follows without waiting, the immediate effect is
 * itself what is tested. One test uses the jQuery widget on plain markup instead of the element.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqcollapsible';
import $ from 'zqs/zqjquery';
import { bind, whenReady } from '../../test/page';

/**
 * In the order in which one opening and one closing report them; a test compares the whole record
 * with this list.
 */
const EVENTS = ['zqBeforeExpand', 'zqExpand', 'zqBeforeCollapse', 'zqCollapse'];

/**
 * The header holds a checkbox so that tests can tell a click on the title from one on a control.
 * Listeners are added only after binding is done, so whatever the first rendering fires isn't in
 * the record.
 */
async function show(attributes = '', content = '<p>Text</p>', viewModel: object = {}) {
  const main = await bind(
    `<zq-collapsible ${attributes}><b slot="header">Title <input type="checkbox"></b>${content}</zq-collapsible>`,
    viewModel,
  );
  const section = main.querySelector('zq-collapsible')!;
  const events: string[] = [];
  for (const type of EVENTS) section.addEventListener(type, () => events.push(type));
  return {
    section,
    events,
    icon: section.querySelector<HTMLElement>('[role="button"]')!,
    content: section.querySelector<HTMLElement>('.zq-collapsible-content')!,
  };
}

/**
 * Property, class, ARIA state and real visibility must agree. An open section has no aria-hidden
 * at all, hence null and not 'false'.
 */
function expectState({ section, icon, content }: Awaited<ReturnType<typeof show>>, isExpanded: boolean) {
  expect(section.expanded).toBe(isExpanded);
  expect(section.classList.contains('zq-expanded')).toBe(isExpanded);
  expect(icon.ariaExpanded).toBe(String(isExpanded));
  expect(content.ariaHidden).toBe(isExpanded ? null : 'true');
  expect(content.checkVisibility()).toBe(isExpanded);
}

describe('a section', () => {
  it('opens and closes by pointer and keyboard, and asks and tells the page', async () => {
    const expanded = ko.observable(false);
    const shown = await show('expanded="{{expanded}}"', '<p>Text <input id="inside"></p>', { expanded });
    expectState(shown, false);
    // The position near the left edge hits the title's text. The middle of the element could hit
    // the checkbox, which keeps clicks to itself.
    await userEvent.click(shown.section.querySelector('b')!, { position: { x: 2, y: 12 } });
    await whenReady();
    expectState(shown, true);
    // The double braces bind both ways, so the click must also have written to the observable.
    expect(expanded()).toBe(true);
    expect(document.activeElement).toBe(shown.icon);
    // A space that is typed inside isn't for the section.
    await userEvent.type(shown.section.querySelector('#inside')!, 'a b');
    // Typing moved the focus into the content, so the icon needs it back before the space can
    // close the section.
    shown.icon.focus();
    await userEvent.keyboard(' ');
    await whenReady();
    expectState(shown, false);
    // One round and no more: had the typed space toggled the section, there would be further
    // entries here.
    expect(shown.events).toEqual(EVENTS);
  });

  it('hides with its content what the page adds later', async () => {
    const { section } = await show();
    const [first, last] = ['1', '2'].map((text) =>
      Object.assign(document.createElement('i'), { textContent: text }),
    );
    // Both are added to the section itself, yet have to end up within the wrapper, around the old
    // text and without the header's.
    section.prepend(first);
    section.append(last);
    expect([first, last].map((added) => added.checkVisibility())).toEqual([false, false]);
    expect(section.querySelector('.zq-collapsible-wrapper')!.textContent).toBe('1Text2');
  });

  it('has what comes beside its content, or takes the place of that, begin where it did', async () => {
    const { section, content } = await show('expanded', '<p>Loading</p>');
    // A range measures the text and not the element's box, so padding on either element can't hide
    // a difference.
    const getTextStart = (element: Element) => {
      const range = document.createRange();
      range.selectNodeContents(element);
      return range.getBoundingClientRect().left;
    };
    const start = getTextStart(content);
    const news = document.createElement('div');
    news.textContent = 'Text';
    section.insertBefore(news, content);
    expect(getTextStart(news)).toBe(start);
    // With the content gone, the added element has to keep the indent by itself.
    content.remove();
    expect(getTextStart(news)).toBe(start);
  });

  it.each(['ul', 'ol'])('has the texts of a list begin below the header, too: %s', async (name) => {
    const { section } = await show('expanded', `<${name}><li>Text</li></${name}>`);
    const [title, item] = ['b', 'li'].map((part) => section.querySelector(part)!.getBoundingClientRect());
    expect(item.left).toBe(title.left);
  });

  it('leaves the controls in its header alone', async () => {
    const { section, events } = await show();
    const checkbox = section.querySelector('input')!;
    await userEvent.click(checkbox);
    expect([checkbox.checked, events]).toEqual([true, []]);
  });

  // A label without a field acts like the rest of the header. One with a field passes the click on
  // to it, so the section must stay closed. The click lands at the label's left edge, on its text
  // and not on the checkbox.
  it.each([
    ['opens by a label in its header', 'Details', true],
    ['leaves a label in its header to the field of that', 'Done <input type="checkbox">', false],
  ])('%s', async (_, label, isOpened) => {
    const { section } = await show('', `<label slot="header" id="more">${label}</label><p>Text</p>`);
    await userEvent.click(section.querySelector('#more')!, { position: { x: 2, y: 2 } });
    expect(section.expanded).toBe(isOpened);
  });

  it('stays as it is where the page refuses', async () => {
    const shown = await show('expanded');
    // The refusal must hold for both ways of closing: the property is set first, then Enter is
    // pressed on the icon.
    shown.section.addEventListener('zqBeforeCollapse', (event) => event.preventDefault());
    shown.section.expanded = false;
    shown.icon.focus();
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expectState(shown, true);
  });

  it('reports only the last of changes that overtake each other', async () => {
    const shown = await show();
    // Set without waiting, so each change meets the one before it still under way. The requests
    // beforehand may come more than once and are filtered out; of the reports, a single zqExpand
    // remains.
    for (const expanded of [true, false, true]) shown.section.expanded = expanded;
    await whenReady();
    expectState(shown, true);
    expect(shown.events.filter((type) => !type.includes('Before'))).toEqual(['zqExpand']);

    // Disabled halfway, it is at once where it was to go.
    shown.section.expanded = false;
    // The state is checked before any waiting, as disabling must end the change at once. The wait
    // after it gives a late zqCollapse the time to show up.
    shown.section.disabled = true;
    expectState(shown, false);
    await whenReady();
    expect(shown.events).not.toContain('zqCollapse');
  });

  it('takes what is set while it is disabled once it is enabled', async () => {
    const shown = await show('disabled');
    await userEvent.click(shown.section.querySelector('b')!, { position: { x: 2, y: 12 } });
    // While disabled, the property still reads false after this; the value is only kept, and takes
    // effect below without being set again.
    shown.section.expanded = true;
    await whenReady();
    expectState(shown, false);
    // The header's own controls leave the tab order as well, and come back with 0 once the section
    // is enabled.
    expect(shown.section.querySelector('input')!.tabIndex).toBe(-1);
    expect(shown.section.querySelector('.zq-hover')).toBeNull();
    shown.section.disabled = false;
    await whenReady();
    expectState(shown, true);
    expect(shown.section.querySelector('input')!.tabIndex).toBe(0);
  });

  it('holds all rows that a binding makes, however many come', async () => {
    const rows = ko.observableArray(['1']);
    const { section, content } = await show(
      'expanded',
      `<zq-bind-for-each data="[[rows]]">
        <template data-zq-as="row"><p style="height: 200px"><zq-bind-text value="[[row.data]]"></zq-bind-text></p></template>
      </zq-bind-for-each>`,
      { rows },
    );
    // Five more rows make six of 200 pixels, so the open section must exceed 1200. A height fixed
    // at the time of the single row would cut them off.
    rows.push(...'23456');
    await whenReady();
    expect([...content.querySelectorAll('p')].map((row) => row.textContent)).toEqual([...'123456']);
    expect(section.offsetHeight).toBeGreaterThan(1200);
    section.expanded = false;
    // The row goes while the section is still closing. The height must nevertheless end at little
    // more than the header's, and opening again must show the five rows left.
    rows.shift();
    await whenReady();
    expect(section.offsetHeight).toBeLessThan(100);
    section.expanded = true;
    await whenReady();
    expect(content.querySelectorAll('p').length).toBe(5);
  });
});

it('gives plain markup back as it was', () => {
  document.body.innerHTML = '<section class="mine"><h2>Title</h2><p id="text">Text</p></section>';
  const before = document.body.innerHTML;
  const widget = $('section') as unknown as { zqCollapsible(...args: unknown[]): unknown };
  widget.zqCollapsible({ expanded: false });
  expect(document.getElementById('text')!.checkVisibility()).toBe(false);
  widget.zqCollapsible('destroy');
  // Heading and paragraph had no class attribute, and may keep an empty one. A string pattern
  // replaces only its first match, hence two calls; the section's own class must survive.
  expect(document.body.innerHTML.replace(' class=""', '').replace(' class=""', '')).toBe(before);
});

it('tells its parts by their names', async () => {
  const { section, icon } = await show('expanded', '<p>One</p><p>Two</p>');
  const parts = ['zq-collapsible-content', 'zq-collapsible-header', 'zq-collapsible-disclosure'];
  const nodes = parts.map((subId) => section.getNodeBySubId({ subId })!);
  expect(nodes[0].textContent).toBe('OneTwo');
  expect(nodes[2]).toBe(icon);
  // The lookup starts from a child where there is one, so a node inside a part has to lead to the
  // name of that part.
  expect(nodes.map((node) => section.getSubIdByNode(node.firstChild ?? node)?.subId)).toEqual(parts);
});
