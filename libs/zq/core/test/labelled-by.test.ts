/*
 * Checks how LabelledByUtils edits the lists of ids in aria attributes: single ids are added or
 * removed, old ones are exchanged for new ones, and labels are turned into the ids of the elements
 * that hold their text. The results are read from the attribute itself, in which ids are separated
 * by single spaces.
 */
import { expect, it, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';

// Adding an id that is there already adds no second one, and doubled spaces shrink to one.
// Removing the last id takes the whole attribute away, so null comes back and not an empty string.
it.each([
  [null, 'a', true, 'a'],
  ['a', 'b', true, 'a b'],
  ['a  b', 'b', true, 'a b'],
  ['a  b', 'a', false, 'b'],
  ['a b', 'x', false, 'a b'],
  ['a', 'a', false, null],
])('changes the references "%s" by "%s"', (before, id, add, after) => {
  const element = $('<input>').attr('aria-describedby', before);
  LabelledByUtils._addRemoveAriaBy(element, 'aria-describedby', id, add);
  expect(element[0].getAttribute('aria-describedby')).toBe(after);
});

it('moves the description of a component from the old ids to the new ones', () => {
  const content = $('<input aria-describedby="hint old">');
  // The utils are mixed into a plain object whose _GetContentElement supplies the element to be
  // changed.
  const component = { ...LabelledByUtils, _GetContentElement: () => content };
  component._describedByUpdated('old', 'new help');
  expect(content.attr('aria-describedby')).toBe('hint new help');
  component._describedByUpdated('new help', null);
  expect(content.attr('aria-describedby')).toBe('hint');
});

it('names a set by the label elements inside its labels, or by the labels where these are plain text', () => {
  // With a class reported for the name asked for, labels count as components though none is
  // registered.
  const findLabelClass = vi.spyOn(customElements, 'get').mockReturnValue(HTMLElement);
  document.body.innerHTML =
    '<zq-label id="shift"></zq-label><zq-label id="line" label-id="own"></zq-label><b id="plain"></b>';
  const set = $('<div>');
  LabelledByUtils._labelledByUpdatedForSet('set', null, 'shift line plain', set);
  // "shift" has no label-id and gives "shift|label", "line" gives its label-id "own", and the
  // plain element keeps its id.
  expect(set.attr('aria-labelledby')).toBe('shift|label own plain');
  LabelledByUtils._labelledByUpdatedForSet('set', 'shift line plain', 'shift', set);
  expect(set.attr('aria-labelledby')).toBe('shift|label');
  findLabelClass.mockReturnValue(undefined);
  expect(LabelledByUtils.getLabelElementIds('shift line')).toBe('shift line');
});
