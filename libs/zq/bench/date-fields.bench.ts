/*
 * Measures what date fields cost when they are created and when their calendar turns a page. For
 * creation, forms of 100 elements are built, bound and removed in the same way for date fields and
 * text fields, so that the difference lies in the element. For paging, one calendar stays open,
 * and a plain table is filled with cells of the same kind beside it.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import 'zqs/zqdatetimepicker';
import 'zqs/zqinputtext';
import { whenReady } from '../test/page';
import { measureRatio } from './measure';

function makeForm(name: string, value: string) {
  const field = `<${name} label-hint="Due" value="${value}"></${name}>`;
  // Only the markup is made beforehand. Each run goes from parsing it to a ready form and removes
  // that again, so the document doesn't fill up with fields.
  return async () => {
    const main = document.createElement('main');
    main.innerHTML = field.repeat(100);
    document.body.append(main);
    // The values stand in the markup as plain text, so an empty view model is enough.
    ko.applyBindings({}, main);
    await whenReady();
    // Unlike a plain remove, this also clears what Knockout keeps for the nodes and runs their
    // disposal callbacks.
    ko.removeNode(main);
  };
}

it('creates fields, whose pickers wait until they are needed', async () => {
  const texts = makeForm('zq-input-text', '05/14/2024');
  const title = (name: string) => `Creating 100 fields for a ${name}, beside 100 text fields`;
  // Each has a button and a converter more than a text field.
  expect(await measureRatio(title('date'), makeForm('zq-input-date', '2024-05-14'), texts)).toBeLessThan(2.7);
  const dateTimes = makeForm('zq-input-date-time', '2024-05-14T10:00:00');
  expect(await measureRatio(title('date and time'), dateTimes, texts)).toBeLessThan(2.7);
});

it('turns the pages of a calendar', async () => {
  // On a small screen the calendar has the focus, for which the browser lays out the page each time.
  await page.viewport(1000, 800);
  const field = document.createElement('zq-input-date');
  field.setAttribute('data-zq-binding-provider', 'none');
  field.value = '2024-05-14';
  document.body.append(field);
  await whenReady();
  field.show();
  // Looked up after the calendar is shown, and once for all runs, so that the search isn't part of
  // the measured time.
  const [next, previous] = ['next', 'prev'].map(
    (name) => field.getNodeBySubId({ subId: `zq-datepicker-${name}-icon` }) as HTMLElement,
  );
  const body = document.createElement('tbody');
  const table = document.createElement('table');
  table.append(body);
  document.body.append(table);
  // Going on and back again ends on the page where it began, so each run does the same work.
  const turnPages = () => {
    next.click();
    previous.click();
  };
  /** The same cells, twice. */
  const drawPages = () => {
    for (let count = 0; count < 2; count++) {
      // Six weeks of seven days make 42 cells a page. They are numbered straight through, so week
      // 2 and day 3 give 17; the numbers need not be real dates, as only the amount of work
      // counts.
      const rows = Array.from({ length: 6 }, (_, week) => {
        const row = document.createElement('tr');
        for (let day = 0; day < 7; day++) {
          const cell = document.createElement('td');
          const link = document.createElement('a');
          link.className = 'zq-enabled';
          link.tabIndex = -1;
          link.setAttribute('role', 'button');
          link.setAttribute('aria-label', `May ${week * 7 + day}, 2024`);
          link.textContent = String(week * 7 + day);
          cell.setAttribute('aria-selected', 'false');
          cell.append(link);
          row.append(cell);
        }
        return row;
      });
      // Takes out the page before and puts in the new rows in one step.
      body.replaceChildren(...rows);
    }
  };
  expect(await measureRatio('Turning a page and back', turnPages, drawPages)).toBeLessThan(8);
  field.remove();
  table.remove();
});
