/*
 * Checks in real layout that measuring the body adds no child to the root element, and that
 * position and draggable put a fixed box where the numbers say.
 */
import { expect, it } from 'vitest';
import $ from 'zqs/zqjqueryui';

it('measures without putting anything into the page, which may have scrolled', () => {
  const observer = new MutationObserver(() => {});
  // Without subtree, the observer records just the children of the html element itself.
  observer.observe(document.documentElement, { childList: true });
  $(document.body).width();
  expect(observer.takeRecords()).toEqual([]);
});

it('positions and drags elements', () => {
  document.body.innerHTML = `
    <p style="position: fixed; inset: 10px auto auto 20px; width: 50px; height: 30px; margin: 0"></p>
    <div style="position: fixed; width: 10px; height: 10px"></div>`;
  const box = document.querySelector('div') as HTMLElement;
  const getPlace = () => [box.offsetLeft, box.offsetTop];
  // The paragraph starts at 20, 10 and is 30 high, so its lower left corner is at 20, 40.
  $(box).position({ my: 'left top', at: 'left bottom', of: $('p') });
  expect(getPlace()).toEqual([20, 40]);

  $(box).draggable();
  const send = (type: string, clientX: number, clientY: number) =>
    box.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY, buttons: 1 }));
  // The press is 5 pixels inside the box in both directions, so a release at 125, 145 leaves its
  // corner at 120, 140.
  send('mousedown', 25, 45);
  for (const [x, y] of [
    [30, 50],
    [125, 145],
  ])
    send('mousemove', x, y);
  send('mouseup', 125, 145);
  expect(getPlace()).toEqual([120, 140]);
});
