/*
 * Checks that the bar and the circle report the same progress to assistive technology, and that
 * the bar is drawn to match.
 */
import { expect, it } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqprogress-circle';
import 'zqs/zqprogressbar';
import { bind } from '../../../test/page';

// 30 of 40 gives 75%, 50 is cut to the maximum 40, and -1 leaves out both number and width.
it.each([
  ['a share of the work', 'value="30" max="40"', '30', '75%'],
  ['no more than all of it', 'value="50" max="40"', '40', '100%'],
  ['work whose end is unknown', 'value="-1"', null, ''],
])('shows %s', async (_, attributes, reached, width) => {
  const main = await bind(
    `<zq-progress ${attributes}></zq-progress><zq-progress-circle ${attributes}></zq-progress-circle>`,
  );
  const displays = [...main.querySelectorAll('[role="progressbar"]')];
  expect(displays.map((display) => display.getAttribute('aria-valuenow'))).toEqual([reached, reached]);
  expect(main.querySelector<HTMLElement>('.zq-progress-bar-value')!.style.width).toBe(width);
});
