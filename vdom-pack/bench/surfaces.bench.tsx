/** What closed surfaces cost: a page has hundreds of tips that nobody looks at. */
import { type ComponentChildren, render } from 'preact';
import { expect, it } from 'vitest';
import { measureRatio } from '../../libs/zq/bench/measure';
import { useTooltip } from '../floating/tooltip';

const BUTTONS = Array.from({ length: 200 }, (_, index) => index);

/**
 * The measure for the other: the same button without the hook.
 */
function Plain({ children }: { children: ComponentChildren }) {
  return <button type="button">{children}</button>;
}

/**
 * Adds to the plain button only what the hook returns. Nothing here points at or focuses the
 * button, so what is measured is the tip before any use.
 */
function WithTip({ children }: { children: ComponentChildren }) {
  const { tooltipContent, tooltipProps } = useTooltip({ text: 'What it does' });
  return (
    <>
      <button type="button" {...tooltipProps}>
        {children}
      </button>
      {tooltipContent}
    </>
  );
}

/**
 * Takes either component, as both have the same props. Mounting, layout and unmounting of all 200
 * buttons happen within one call, so the cost of cleaning up counts as well.
 */
function show(Button: typeof Plain): void {
  const host = document.createElement('div');
  document.body.append(host);
  render(
    BUTTONS.map((index) => <Button key={index}>{index}</Button>),
    host,
  );
  // The layout belongs to it.
  void host.scrollHeight;
  render(null, host);
  host.remove();
}

it('has closed tips cost little', async () => {
  const ratio = await measureRatio(
    'Showing 200 buttons with closed tips',
    () => show(WithTip),
    () => show(Plain),
  );
  expect(ratio).toBeLessThan(4);
});
