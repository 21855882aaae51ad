/*
 * Tries the DataCollectionUtils helpers on small pieces of HTML, on key sets and on a stub
 * provider. Each test that needs elements writes the body anew, so none builds on the elements of
 * another. The checks of scroll bar and bounds rest on the layout the page gives these elements.
 * The last test puts its own writer into Logger to see what is reported.
 */
import { expect, it, vi } from 'vitest';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { DataProvider } from 'zqs/zqdataprovider';
import { AllKeySetImpl, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';

it('keeps Tab inside an item', () => {
  document.body.innerHTML = '<li><button id="first">1</button><p>text</p><button id="last">2</button></li>';
  const [item, first, last] = ['li', '#first', '#last'].map((s) => document.querySelector(s) as HTMLElement);
  // From the last button Tab goes round to the first, and true tells that focus was moved.
  expect(DataCollectionUtils.handleActionableTab({ target: last } as never, item)).toBe(true);
  expect(document.activeElement).toBe(first);
  // Going back from the last button there is still one before it inside the item, so nothing has
  // to be wrapped and the result is false.
  expect(DataCollectionUtils.handleActionablePrevTab({ target: last } as never, item)).toBe(false);
  expect(DataCollectionUtils.isElementOrAncestorFocusable(first)).toBe(true);
  // The second argument excludes elements: the button, focusable a line earlier, no longer counts.
  expect(DataCollectionUtils.isElementOrAncestorFocusable(first, (element) => element === first)).toBe(false);
});

it.each([
  ['<input type="checkbox">', true],
  ['<input type="checkbox" disabled>', false],
  ['<input type="checkbox" role="switch" aria-readonly="true">', false],
  ['<input readonly>', false],
  ['<meter></meter>', false],
  ['', false],
])('takes a press on a label for one on its control, if that can be changed: %s', (control, isForControl) => {
  document.body.innerHTML = `<label>${control} <b>Done</b></label>`;
  // The pressed word cannot take focus itself, so the answer depends on the control in the label
  // around it. Among these cases only the enabled checkbox gives true.
  const word = document.querySelector('b');
  expect(DataCollectionUtils.isElementOrAncestorFocusable(word)).toBe(isForControl);
});

it('measures a scroll bar, and leaves the element as it was', () => {
  document.body.innerHTML = '<p style="width: 80px; overflow-y: auto"></p><p style="overflow-y: scroll"></p>';
  const [element, scrolling] = document.querySelectorAll('p');
  // Without a border, the outer width less the inner one is the scroll bar alone. It is 0 where
  // scroll bars lie over the content.
  const width = scrolling.offsetWidth - scrolling.clientWidth;
  expect(DataCollectionUtils.getDefaultScrollBarWidth(element)).toBe(width);
  // Position and visibility had no inline value before, so anything left over from measuring would
  // show here.
  expect(element.style).toMatchObject({ width: '80px', overflowY: 'auto', position: '', visibility: '' });
});

it.each([
  [-10, true],
  [-11, false],
  [50, true],
  [51, false],
])('tells whether an element at %i pixels shows in its scroller', (top, isVisible) => {
  const box = 'position: absolute; width: 10px;';
  // The scroller covers 100 to 150 pixels. At -10 the element covers 90 to 100 and at 50 it covers
  // 150 to 160; touching an edge counts as showing, and one pixel further does not.
  document.body.innerHTML = `<div style="${box} top: 100px; height: 50px"><p style="${box} top: ${top}px; height: 10px; margin: 0"></p></div>`;
  const [scroller, element] = document.querySelectorAll('div, p');
  expect(DataCollectionUtils.isElementIntersectingScrollerBounds(element, scroller)).toBe(isVisible);
});

it('reads style texts and leaves out what is no pair', () => {
  // The empty part between the two semicolons is skipped, and so is the background, whose value
  // has a colon of its own and splits into three. A missing space after the colon does no harm.
  expect(DataCollectionUtils.convertStringToStyleObj('color: red;; background: url(a:b); width:5px')).toEqual(
    {
      color: 'red',
      width: '5px',
    },
  );
});

it('compares key sets in their order', () => {
  const { areKeySetsEqual } = DataCollectionUtils;
  // The two objects are separate but equal in content, so keys are compared by value and not by
  // identity.
  expect(areKeySetsEqual(new KeySetImpl([1, { a: 1 }]), new KeySetImpl([1, { a: 1 }]))).toBe(true);
  expect(areKeySetsEqual(new KeySetImpl([1, 2]), new KeySetImpl([2, 1]))).toBe(false);
  expect(areKeySetsEqual(new KeySetImpl(), new AllKeySetImpl())).toBe(false);
});

it('completes an event with rows, or drops it', async () => {
  const error = vi.fn();
  Logger.option('writer', { error });
  const results = new Map([[1, { data: 'row', metadata: { key: 1 } }]]);
  const provider = {
    getCapability: () => ({ implementation: 'lookup' }),
    fetchByKeys: async () => ({ results }),
  } as unknown as DataProvider;
  // The detail has keys only; data and metadata are filled in from the rows that fetchByKeys
  // gives.
  const detail = await DataCollectionUtils.getEventDetail(provider, { keys: new Set([1]) });
  expect(detail).toMatchObject({ data: ['row'], metadata: [{ key: 1 }] });
  // The stub answers with key 1 whatever it is asked for, so key 2 has no row. The whole event is
  // then given up with null, and the reason goes to the error writer.
  expect(await DataCollectionUtils.getEventDetail(provider, { keys: new Set([2]) })).toBeNull();
  expect(error.mock.lastCall?.[0]).toMatch(/^Error fetching event detail due to fetchByKeys: /);
});
