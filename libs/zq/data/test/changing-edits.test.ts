/*
 * Plays random user edits and server changes against a BufferingDataProvider and checks that a
 * reader who followed the events holds the same rows as one who starts afresh at the end. An edit
 * goes from the buffer into the submitting queue, and from there it is saved to the rows or
 * refused. The last test empties and refills the rows while a block is pending.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { BufferingDataProvider, type EditItem } from 'zqs/zqbufferingdataprovider';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { Consumer } from './consumer';
import { makeRandom } from './contract';
import { holdAnswers } from './held-answers';

interface Row {
  id: number;
  note: number;
}

type Edit = EditItem<unknown, Row>;

/** Saves an edit as a server does, which may give new rows keys of its own. */
function save(rows: ko.ObservableArray<Row>, { operation, item }: Edit, newId: number): void {
  // The place is -1 when the server has lost the row meanwhile. Updates and removals then stop
  // early, since splice(-1, 1) would hit the last row instead.
  const place = rows().findIndex(({ id }) => id === item.metadata.key);
  if (operation === 'add') rows.push({ ...item.data, id: newId });
  else if (place < 0) return;
  else if (operation === 'remove') rows.splice(place, 1);
  else rows.splice(place, 1, { ...item.data, id: item.metadata.key as number });
}

it('who reads edited rows holds them as they are, however they and the server change them', async () => {
  for (let seed = 1; seed <= 250; seed++) {
    const random = makeRandom(seed);
    let count = 0;
    /** Whether the user's rows have their keys from the start. */
    const isKeyed = seed % 2 === 0;
    // Server rows, user rows and renamed rows draw from one counter, so no two rows of a seed get
    // the same id.
    const makeRow = () => ({ id: count++, note: random(100) });
    const rows = ko.observableArray(Array.from({ length: 8 }, makeRow));
    const buffer = new BufferingDataProvider<unknown, Row>(new ArrayDataProvider(rows));
    const user = new Consumer(new MutateEventFilteringDataProvider(buffer), { size: 1 + random(5) });
    // Edits on their way to the server, oldest first: submit appends, while saving and refusing
    // take from the front.
    const submitting: Edit[] = [];

    // Picks among the rows the user holds at this moment and does nothing while there are none.
    // Only the note changes; the key stays that of the shown row.
    const editShown = (edit: 'updateItem' | 'removeItem') => {
      const shown = user.items[random(user.items.length)];
      if (shown) buffer[edit]({ data: { ...shown.data, note: random(100) }, metadata: { key: shown.key } });
    };
    const submit = () => {
      const [edit] = buffer.getSubmittableItems();
      if (!edit) return;
      buffer.setItemStatus(edit, 'submitting');
      submitting.push(edit);
    };
    // The buffer may hear of the saved row before or after the status of its edit, and both orders
    // must end alike. With seed 1 the first rows take ids 0 to 7; a row added next has 8 in its
    // data and no key, and if saved at once becomes 9, which setItemStatus is told.
    const finish = (isSavedFirst: boolean) => {
      const edit = submitting.shift();
      if (!edit) return;
      const isRenamed = edit.operation === 'add' && !isKeyed;
      const newId = isRenamed ? count++ : (edit.item.metadata.key as number);
      if (isSavedFirst) save(rows, edit, newId);
      buffer.setItemStatus(edit, 'submitted', undefined, isRenamed ? newId : undefined);
      if (!isSavedFirst) save(rows, edit, newId);
    };
    // Moving the first row to the end removes and adds the same key, and a removal at the place
    // after the last row changes nothing.
    const changes = [
      () => {
        const data = makeRow();
        buffer.addItem({ data, metadata: { key: isKeyed ? data.id : null } });
      },
      () => editShown('updateItem'),
      () => editShown('removeItem'),
      submit,
      () => finish(true),
      () => finish(false),
      () => buffer.setItemStatus(submitting.shift(), 'unsubmitted', new Error('refused')),
      () => rows.splice(random(rows().length + 1), 0, makeRow()),
      () => rows.splice(random(rows().length + 1), 1),
      () => rows.push(...rows.splice(0, 1)),
      () => user.readOn(),
    ];
    for (let step = 0; step < 20; step++) {
      // Lets the user take in earlier events first, so that an edit starts from rows that are up
      // to date.
      await user.whenReady();
      await changes[random(changes.length)]();
    }

    // Made after the last change, this reader has no past events to follow and serves as the
    // measure. It reads the buffer without the event filter.
    const other = new Consumer(buffer);
    await user.readAll();
    await other.readAll();
    // Sorted texts compare keys and notes but leave the order of rows aside.
    const getRows = ({ items }: Consumer<Row>) => items.map(({ key, data }) => `${key}: ${data.note}`).sort();
    expect(getRows(user), `seed ${seed}`).toEqual(getRows(other));
  }
});

it('rows that go and come back while a block is on its way are given once more', async () => {
  const rows = ko.observableArray([1, 2, 3, 4].map((id) => ({ id, note: 0 })));
  const base = holdAnswers(new ArrayDataProvider<unknown, Row>(rows), () => Promise.resolve());
  const iterator = new BufferingDataProvider(base).fetchFirst({ size: 2 })[Symbol.asyncIterator]();
  await iterator.next();
  // Not awaited, so the rows vanish and return before the block arrives. As the removal took back
  // rows 1 and 2, they have to come again instead of 3 and 4.
  const next = iterator.next();
  const kept = rows();
  rows([]);
  rows(kept);
  expect((await next).value.data).toEqual(kept.slice(0, 2));
});
