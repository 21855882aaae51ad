/*
 * Checks the helpers that turn style props into CSS, the hook that picks a value by container
 * width, and the merging of references. The pure functions are compared in a table, while the hook
 * needs a real element, since its result depends on a measured width.
 */
import { render } from 'preact';
import { expect, it, vi } from 'vitest';
import { mergeRefs } from '../shared/refs';
import { useContainerBreakpointValues } from '../style/breakpoints';
import {
  boxAlignmentInterpolations,
  flexboxInterpolations,
  flexboxStyles,
  mergeInterpolations,
  paddingInterpolations,
} from '../style/interpolations';
import { hasUnit, isZero, px, sizeToCSS } from '../style/sizes';

const { padding } = paddingInterpolations;
const STEP = '--zq-c-PRIVATE-DO-NOT-USE-core-spacing';

it.each([
  ['a multiple of the spacing', sizeToCSS('4x'), `var(${STEP}-4x)`],
  ['a part of it', sizeToCSS('1.5x'), `calc(1.5 * var(${STEP}-1x))`],
  ['a length', sizeToCSS('100%'), '100%'],
  ['a number', px(-3), '-3px'],
  ['a numeral', px('10'), '10px'],
  ['zero', px('0'), '0'],
  ['a word', px('10abc'), '10abc'],
  ['zero with a unit', isZero('0px'), false],
  ['a share of a grid', hasUnit('1fr'), false],
  ['one gap for rows and columns', boxAlignmentInterpolations.gap({ gap: '1px' }), { gap: '1px 1px' }],
  ['two gaps', boxAlignmentInterpolations.gap({ gap: ['1px', '2px'] }), { gap: '1px 2px' }],
  ['two paddings', padding({ padding: ['1px', '2px'] }), { padding: '1px 2px 1px 2px' }],
  ['three paddings', padding({ padding: ['1px', '2px', '3px'] }), { padding: '1px 2px 3px 2px' }],
  ['an absent property', padding({}), {}],
])('reads %s', (_, result, expected) => {
  expect(result).toEqual(expected);
});

it('merges classes and styles, and leaves out values that it does not know', () => {
  const interpolate = mergeInterpolations([
    ...Object.values(flexboxInterpolations),
    ...Object.values(boxAlignmentInterpolations),
  ]);
  // Each object inherits “constructor”, so a plain lookup among the wrap styles would find a
  // function and add it as a class.
  const props = { direction: 'column', wrap: 'constructor', gap: '3px' };
  expect(interpolate(props as Parameters<typeof interpolate>[0])).toEqual({
    class: flexboxStyles.direction.column,
    gap: '3px 3px',
  });
});

// At 2000 pixels the result is still B, since “huge” is no breakpoint that the hook knows.
it.each([
  [100, 'A'],
  [700, 'B'],
  [2000, 'B'],
])('chooses a value for a container %d pixels wide', async (width, expected) => {
  const host = document.createElement('div');
  document.body.append(host);
  function Box() {
    const { ref, breakpoint } = useContainerBreakpointValues({ sm: 'A', md: 'B', huge: 'C' });
    return (
      <div ref={ref} style={{ width }}>
        {breakpoint}
      </div>
    );
  }
  render(<Box />, host);
  await expect.poll(() => host.textContent).toBe(expected);
});

it('hands a node to references of both forms, and names one that takes none', () => {
  const [record, callback] = [{ current: null as unknown }, vi.fn()];
  mergeRefs<unknown>(record, undefined, callback)('node');
  expect(record.current).toBe('node');
  expect(callback).toHaveBeenCalledWith('node');
  // Writing to a frozen object throws in a module, and mergeRefs must say which reference it was,
  // using its toString.
  const frozen = Object.freeze({ current: null, toString: () => 'frozen' });
  expect(() => mergeRefs<unknown>(frozen)('node')).toThrow("Cannot assign value 'node' to ref 'frozen'");
});
