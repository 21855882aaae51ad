/*
 * Checks on one small tree how selected leaves reflect on their parents, and which leaves remain
 * after a user's choice. makeLevels builds the tree, with a letter for each key, and toText turns
 * key sets into sorted strings, so that cases can be written and compared as short texts.
 */
import { describe, expect, it } from 'vitest';
import { AllKeySetImpl, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { TreeLevels } from '../leaf-selection';

/** Two parents, the first of which has another one in it; `x` must not be selected. */
function makeLevels(): TreeLevels<string> {
  const levels = new TreeLevels<string>();
  // Each character becomes an item of its own, parents before leaves.
  const add = (parentKey: string | null, parents: string, leaves: string) => {
    const toItems = (keys: string, isLeaf: boolean) =>
      [...keys].map((key) => ({ key, isLeaf, isSelectable: key !== 'x' }));
    levels.add(parentKey, [...toItems(parents, false), ...toItems(leaves, true)]);
  };
  // P holds R, a and b; R holds c and d; Q holds e and x; z stands alone. A parent is named before
  // its own level is added.
  add(null, 'PQ', 'z');
  add('P', 'R', 'ab');
  add('R', '', 'cd');
  add('Q', '', 'ex');
  return levels;
}

const toText = (keys: KeySetImpl<string>) => [...keys.values()].sort().join('');
const keys = (text: string) => new KeySetImpl([...text]);

describe('leaves that are selected', () => {
  // With "Qac" the parent Q is dropped, and both R, which lacks d, and P are partial. With "e"
  // alone Q is complete, because x can't be selected.
  it.each<[string, KeySet<string>, string, string]>([
    ['none', keys(''), '', ''],
    ['some, and a parent that does not count', keys('Qac'), 'ac', 'PR'],
    ['all of one parent', keys('cd'), 'Rcd', 'P'],
    ['those that may be', keys('e'), 'Qe', ''],
    ['those that only the page can select, or that are unknown', keys('x?'), '?x', ''],
    ['all', new AllKeySetImpl(['z']), 'PQRabcde', ''],
  ])('complete their parents or not: %s', (_, selected, complete, partial) => {
    const state = makeLevels().getSelection(selected);
    expect([toText(state.complete), [...state.partialParents].sort().join('')]).toEqual([complete, partial]);
  });

  // The columns are the keys before, the keys now, those the user touched, and the leaves that
  // result. Dropping P clears a, b, c and d although they are still among the keys now, and z
  // stays.
  it.each([
    ['a parent is added', 'az', 'Raz', 'R', 'acdz'],
    ['a complete parent is dropped', 'PRabcdz', 'Rabcdz', '', 'z'],
    ['a leaf of a complete parent is dropped', 'PRabcd', 'PRacd', '', 'acd'],
    ['another parent takes the place of all', 'Rcdz', 'Q', 'Q', 'e'],
    ['a range takes the place of its parent', 'PRabcd', 'ac', 'ac', 'ac'],
    ['nothing is selected any more', 'PRabcdz', '', '', ''],
  ])('follow the user when %s', (_, before, selected, chosen, leaves) => {
    expect(toText(makeLevels().choose(keys(selected), keys(before), [...chosen]))).toBe(leaves);
  });
});
