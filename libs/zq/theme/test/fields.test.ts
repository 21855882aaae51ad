/*
 * Checks in a real browser how fields look: that the browser's filling in paints nothing over
 * them, and that their height equals a button's at several root font sizes. The first test forces
 * the filled-in state through the devtools protocol and then compares two screenshots.
 */
import { expect, it, onTestFinished } from 'vitest';
import { cdp, page } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import 'zqs/zqselectcombobox';
import { bind } from '../../test/page';

/** Has the browser take the first input of the page for one that it has filled in, until the test ends. */
async function fillIn(): Promise<void> {
  await cdp().send('DOM.enable');
  await cdp().send('CSS.enable');
  // Registered before the steps that may fail, and undone in reverse, since the CSS domain needs
  // the DOM domain.
  onTestFinished(async () => {
    await cdp().send('CSS.disable');
    await cdp().send('DOM.disable');
  });
  await cdp().send('DOM.getDocument');
  // Unlike a selector, it also reaches the frame in which tests run.
  const { searchId } = await cdp().send('DOM.performSearch', { query: 'main input' });
  // The end index is exclusive, so 0 to 1 is just the first match.
  const { nodeIds } = await cdp().send('DOM.getSearchResults', { searchId, fromIndex: 0, toIndex: 1 });
  await cdp().send('CSS.forcePseudoState', { nodeId: nodeIds[0], forcedPseudoClasses: ['autofill'] });
}

it('shows a field whole that the browser fills in', async () => {
  const main = await bind('<zq-input-text label-hint="Name"></zq-input-text>');
  await fillIn();
  const input = main.querySelector('input')!;
  // Without the forced state the pictures would match anyway and prove nothing.
  expect(input.matches(':autofill')).toBe(true);
  // The label makes room for the text.
  for (const { finished } of main.getAnimations({ subtree: true })) await finished;
  const takePicture = () => page.elementLocator(main).screenshot({ save: false });
  const picture = await takePicture();
  // Hidden this way, the input keeps its room. Equal pictures then mean that it paints nothing
  // itself, such as a background for filled-in fields.
  input.style.visibility = 'hidden';
  expect((await takePicture()) === picture).toBe(true);
});

it.each([14, 16, 20])('fields are as high as a button where letters have %s pixels', async (size) => {
  document.documentElement.style.fontSize = `${size}px`;
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const main = await bind(`<zq-button label="Save"></zq-button>
    <zq-input-text label-hint="Name" value="Press 4"></zq-input-text>
    <zq-text-area label-hint="Name" rows="1"></zq-text-area>
    <zq-combobox-many label-hint="Halls" value="[[[1]]]" readonly></zq-combobox-many>`);
  // The first child is the button. Heights are compared exactly, without a tolerance for rounding.
  const [button, ...fields] = [...main.children].map((control) => control.getBoundingClientRect().height);
  expect(fields).toEqual(fields.map(() => button));
});
