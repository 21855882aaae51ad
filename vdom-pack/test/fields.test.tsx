/*
 * Mounts the text fields in a real page and checks what a user would meet: text reported while
 * typing, help and messages below a field, masked passwords, number steps, text area sizes and
 * read-only looks. Tests that mount something keep the element from show in the shared variable
 * host, and find and getText search only there, so host has to be assigned before either is
 * called. After each test the tree in host is unmounted. The fields take their value from outside,
 * so tests in which the text must change wrap them in Owned, which feeds each reported value back.
 */
import { type ComponentProps, type ComponentType, createRef, render } from 'preact';
import { useState } from 'preact/hooks';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Logger } from 'zqs/zqlogger';
import { InputNumber } from '../fields/input-number';
import { InputPassword } from '../fields/input-password';
import { InputText, type InputTextProps } from '../fields/input-text';
import { MaxLengthLiveRegion } from '../fields/max-length';
import { ReadonlyTextField } from '../fields/readonly-text-field';
import type { FieldHandle } from '../fields/state-hooks';
import { StyledTextField } from '../fields/styled-text-field';
import { TextArea } from '../fields/text-area';
import { calculateLineHeight, getStylingHeight } from '../fields/text-area-size';
import { getReadonlyClasses } from '../fields/text-field-classes';
import { mergeIds } from '../fields/use-text-field';
import { FormContext } from '../surroundings/forms';
import { show, showAgain } from './fixtures';

let host: HTMLElement;
// Rendering null unmounts the components and so runs their cleanups, while the emptied host itself
// stays in the body.
afterEach(() => render(null, host));

/**
 * The assertion only quiets the type: a miss still gives null, and some tests expect exactly that.
 */
const find = (selector: string) => host.querySelector<HTMLElement>(selector)!;
/**
 * Gives undefined when no element matches but an empty string when one without text does, so the
 * tests can tell a missing container from an empty one.
 */
const getText = (selector: string) => host.querySelector(selector)?.textContent;

/** Keeps what is typed, as an application would. */
function Owned<Props extends InputTextProps>({ of, value = '', ...props }: Props & { of: unknown }) {
  // The given value only seeds the state; another value in a later render would not replace the
  // text.
  const [text, setText] = useState(value);
  const Field = of as ComponentType<InputTextProps>;
  return (
    <Field
      {...props}
      value={text}
      onInput={(detail) => {
        // This handler stands after the spread and so replaces an onInput among the props, which
        // is why that one is called here by hand.
        props.onInput?.(detail);
        setText(detail.value);
      }}
    />
  );
}

it('reports what is typed, and what was entered', async () => {
  const [onInput, onCommit] = [vi.fn(), vi.fn()];
  host = show(<Owned of={InputText} label="Machine" onInput={onInput} onCommit={onCommit} />);
  find('input').focus();
  await userEvent.keyboard('ab');
  // Each key reports the whole text so far and not just the new letter.
  expect(onInput.mock.calls).toEqual([[{ value: 'a' }], [{ value: 'ab' }]]);
  expect(onCommit).not.toHaveBeenCalled();
  // Enter commits while the field still has the focus, so no blur is needed for it.
  await userEvent.keyboard('{Enter}');
  expect(onCommit.mock.calls).toEqual([[{ value: 'ab' }]]);
  expect(find('label').getAttribute('for')).toBe(find('input').id);
});

it('lets its owner focus it', () => {
  const ref = createRef<FieldHandle>();
  host = show(<TextArea ref={ref} />);
  ref.current?.focus();
  expect(document.activeElement).toBe(find('textarea'));
  ref.current?.blur();
  expect(document.activeElement).toBe(document.body);
});

// Each row gives the setting, the initial text and whether a clear button is expected. "always" is
// tried with an empty text and "never" with "x", the cases in which a rule that looked at the text
// would answer the other way.
it.each([
  ['always', '', true],
  ['conditionally', '', false],
  ['conditionally', 'x', true],
  ['never', 'x', false],
] as const)('offers %s to clear the text "%s": %s', async (hasClearIcon, value, expected) => {
  host = show(<Owned of={InputText} value={value} hasClearIcon={hasClearIcon} />);
  find('input').focus();
  await expect.poll(() => Boolean(find('button'))).toBe(expected);
  if (!expected) return;
  await userEvent.click(find('button'));
  await expect.poll(() => (find('input') as HTMLInputElement).value).toBe('');
  // Whatever the click does to the focus, it has to end in the input, so that the user can type on
  // at once.
  expect(document.activeElement).toBe(find('input'));
});

describe('below a field', () => {
  const help = { assistiveText: 'See the plate.', helpSourceLink: 'https://plant.example/help' };
  const messages = [{ detail: 'Not known.' }, { detail: 'Old.', severity: 'warning' as const }];

  // Each step takes away what won before: messages beat both others, then "Required" shows because
  // the field has no focus, and focusing it puts the help in that place.
  it('stand its messages, else help while the user is there, else that it is required', async () => {
    host = show(<InputText {...help} isRequiredShown messages={messages} />);
    const getAssistance = () => getText('.zq-user-assistance-inline-container');
    expect(getAssistance()).toBe('Not known.Old.');
    expect(find('.zq-invalid input').getAttribute('aria-invalid')).toBe('true');
    showAgain(host, <InputText {...help} isRequiredShown />);
    expect(getAssistance()).toBe('Required');
    find('input').focus();
    await expect.poll(getAssistance).toBe('See the plate.Learn more');
    // The link takes the focus, and stays.
    find('a').focus();
    // The input has lost the focus to the link, and help that is hidden a moment after a blur
    // would still be there at once. The wait gives such a delayed change time to happen.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(getAssistance()).toBe('See the plate.Learn more');
  });

  // Help takes up room above the button. If it went as soon as the pointer was pressed, the button
  // could slip away before the release, and the browser would send it no click.
  it('lets a click reach what comes after it, though the help goes by it', async () => {
    const onClick = vi.fn();
    host = show(
      <>
        <InputText {...help} />
        <button type="button" onClick={onClick}>
          Save
        </button>
      </>,
    );
    find('input').focus();
    await expect.poll(() => getText('a')).toBe('Learn more');
    await userEvent.click(find('button'));
    expect(onClick).toHaveBeenCalledOnce();
    await expect.poll(() => find('a')).toBeNull();
  });

  it('stands nothing at all, or room for it', () => {
    host = show(<InputText />);
    expect(find('.zq-user-assistance-inline-container')).toBeNull();
    showAgain(host, <InputText userAssistanceDensity="efficient" />);
    // An empty string, not undefined: the container is there and keeps its room without any text.
    expect(getText('.zq-user-assistance-inline-container')).toBe('');
    // Being disabled wins over the messages: they are left out, while the empty container stays.
    showAgain(host, <InputText userAssistanceDensity="efficient" isDisabled messages={messages} />);
    expect(getText('.zq-user-assistance-inline-container')).toBe('');
  });

  it('stands no link that would run what is in it', async () => {
    const log = vi.spyOn(Logger, 'error').mockReturnValue();
    host = show(<InputText helpSourceLink="javascript:alert(1)" helpSourceText="Help" />);
    find('input').focus();
    await expect.poll(() => getText('a')).toBe('Help');
    // The text of the link is still shown, but without an href a click has no address to go to.
    expect(find('a').hasAttribute('href')).toBe(false);
    expect(log).toHaveBeenCalled();
  });
});

describe('a password', () => {
  const getType = () => find('input').getAttribute('type');

  it('shows while the switch is off, and never without one', async () => {
    // Catches a switch that submits the form around it, as a button does by default;
    // preventDefault keeps such a submit from leaving the test page.
    const onSubmit = vi.fn((event: Event) => event.preventDefault());
    // Created once for the whole test, so showAgain updates the same password field and its
    // revealed state lives on from one render to the next.
    const Form = (props: ComponentProps<typeof InputPassword>) => (
      <form onSubmit={onSubmit}>
        <InputPassword value="secret" {...props} />
      </form>
    );
    host = show(<Form />);
    const reveal = find('[role="switch"]');
    // The switch stands for hiding: "true" goes with the masked type, "false" with readable text.
    expect([getType(), reveal.ariaChecked, reveal.ariaLabel]).toEqual([
      'password',
      'true',
      'Password hidden',
    ]);
    reveal.focus();
    await userEvent.keyboard(' ');
    await expect.poll(() => [getType(), reveal.ariaChecked]).toEqual(['text', 'false']);
    expect(onSubmit).not.toHaveBeenCalled();
    // The text is revealed at this point. Taking the switch away has to mask it, and giving the
    // switch back must not bring the revealed state along.
    showAgain(host, <Form hasRevealToggle="never" />);
    expect(getType()).toBe('password');
    showAgain(host, <Form />);
    await expect.poll(getType).toBe('password');
  });

  it('can’t be read either where it can’t be changed', () => {
    host = show(<InputPassword value="secret" isReadonly />);
    // Six bullets for the six letters of "secret".
    expect(host.textContent).toBe('••••••');
  });
});

it('asks for the next number by buttons and keys, up to the ends', async () => {
  const onStep = vi.fn();
  host = show(<InputNumber value="3" onStep={onStep} isIncreaseDisabled />);
  const [less, more] = host.querySelectorAll('button');
  expect([less.tabIndex, less.title, more.title, more.disabled]).toEqual([-1, 'Less', 'More', true]);
  await userEvent.click(less);
  find('input').focus();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}');
  // The click and ArrowDown give one decrease each. ArrowUp adds nothing, because
  // isIncreaseDisabled holds for the keys as well as for the button.
  expect(onStep.mock.calls).toEqual([[{ direction: 'decrease' }], [{ direction: 'decrease' }]]);
});

it('steps on while a button is held, until it is let go or can’t go on', async () => {
  const onStep = vi.fn();
  host = show(<InputNumber value="3" onStep={onStep} />);
  const button = find('button');
  // Bare pointer events come without the click that a real mouse adds, so the test can send that
  // one separately.
  const send = (type: string) => button.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  send('pointerdown');
  await expect.poll(() => onStep.mock.calls.length).toBeGreaterThan(2);
  send('pointerup');
  const { length } = onStep.mock.calls;
  // Stands for the click that follows a release. The hold has already made its steps, so this one
  // must not count; the next click has no press before it and is a step again.
  button.click();
  expect(onStep).toHaveBeenCalledTimes(length);
  button.click();
  expect(onStep).toHaveBeenCalledTimes(length + 1);
});

describe('a text area', () => {
  it('measures its lines and what is around them', () => {
    const area = document.createElement('textarea');
    area.style.cssText =
      'font-size: 16px; line-height: normal; padding: 4px 0 6px; border: 1px solid; border-width: 1px 0';
    document.body.append(area);
    host = area;
    // "normal" has no length in the computed style, so the height comes from the font size: 16 ×
    // 1.2 = 19.2.
    expect(calculateLineHeight(area)).toBeCloseTo(19.2);
    // Top and bottom are added up: padding 4 + 6 = 10, border 1 + 1 = 2.
    expect(getStylingHeight(area)).toEqual({ paddingHeight: 10, borderHeight: 2 });
    area.style.lineHeight = '24px';
    expect(calculateLineHeight(area)).toBe(24);
  });

  it('grows with its text up to a number of lines, and shrinks again', () => {
    const heights = ['', 'a\nb\nc', 'a\nb\nc\nd\ne\nf', 'a'].map((value) => {
      // Only the first value mounts an area. The others update the same one, as shrinking can only
      // be seen on an element that was higher before.
      if (host.isConnected && find('textarea')) showAgain(host, <TextArea value={value} maxRows={4} />);
      else host = show(<TextArea value={value} maxRows={4} />);
      return find('textarea').clientHeight;
    });
    const line = calculateLineHeight(find('textarea') as HTMLTextAreaElement);
    // The empty area is the base and counts as two lines. Three lines make it one line higher, 1 +
    // 2 = 3; six lines stop at maxRows, 4; "a" falls back to 2.
    const lines = heights.map((height) => Math.round((height - heights[0]) / line) + 2);
    expect(lines).toEqual([2, 3, 4, 2]);
  });

  it('has room for its text at once when it can be edited', () => {
    const text = 'a\nb\nc\nd';
    host = show(<TextArea value={text} maxRows={4} isReadonly />);
    // Nothing is polled after this, so the height has to be right as soon as the synchronous
    // render is done.
    showAgain(host, <TextArea value={text} maxRows={4} />);
    expect(find('textarea').scrollHeight).toBe(find('textarea').clientHeight);
    expect(find('textarea').clientHeight).toBeGreaterThan(
      3 * calculateLineHeight(find('textarea') as HTMLTextAreaElement),
    );
  });

  it('stays where it is while it grows at the end of what scrolls', () => {
    const make = (lines: number) => (
      <div id="scroller" style={{ height: 200, overflow: 'auto' }}>
        <p style={{ height: 300 }} />
        <TextArea value={'a\n'.repeat(lines)} maxRows={-1} />
      </div>
    );
    host = show(make(8));
    // More than the scroller can go, so the browser stops at the end; the real position is read
    // back next.
    find('#scroller').scrollTop = 10_000;
    const { scrollTop } = find('#scroller');
    showAgain(host, make(9));
    // If the area got smaller for a moment in order to be measured, the content would shrink and
    // the browser would pull scrollTop back.
    expect(find('#scroller').scrollTop).toBe(scrollTop);
  });

  it('counts while the user is in it', async () => {
    host = show(<TextArea value="twelve" maxLength={100} />);
    const isShown = () => getComputedStyle(find('[class*="counter"] span')).visibility;
    expect([getText('[class*="counter"]'), isShown()]).toEqual(['6/100', 'hidden']);
    expect(find('[aria-live]')).toBeNull();
    find('textarea').focus();
    await expect.poll(isShown).toBe('visible');
    await userEvent.click(find('[class*="counter"]'));
    expect(document.activeElement).toBe(find('textarea'));
  });
});

it('tells how much room is left once the user pauses', async () => {
  const getTexts = () => [...host.querySelectorAll('[aria-live]')].map(({ textContent }) => textContent);
  const Regions = ({ length }: { length: number }) => (
    <MaxLengthLiveRegion isMaxLengthExceeded={length > 10} maxLength={10} valueLength={length} />
  );
  host = show(<Regions length={0} />);
  await expect.poll(getTexts).toEqual(['Characters left: 10']);
  const heard = vi.fn();
  const observer = new MutationObserver(() => heard(...getTexts()));
  observer.observe(host, { childList: true, characterData: true, subtree: true });
  // Five renders without a pause must lead to a single change, straight to 10 - 5 = 5, or a screen
  // reader would talk through the typing.
  for (const length of [1, 2, 3, 4, 5]) showAgain(host, <Regions length={length} />);
  await expect.poll(() => heard.mock.calls).toEqual([['Characters left: 5']]);
  observer.disconnect();
  showAgain(host, <Regions length={12} />);
  await expect
    .poll(getTexts)
    .toEqual(['Characters left: -2', 'The text is too long. Number of characters: 10 or fewer']);
});

describe('what can only be read', () => {
  // Strips what CSS modules add to a class name: "_base_x1y2_10" becomes "base".
  const count = (...parameters: Parameters<typeof getReadonlyClasses>) =>
    getReadonlyClasses(...parameters)
      .split(' ')
      .map((name) => name.replace(/^_|_\w+_\d+$/g, ''));

  it('looks as its form asks', () => {
    expect(count(false, true, 'textarea')).toEqual([
      'base',
      'textarea',
      'notInsideEnabledForm',
      'textareaNotInsideEnabledForm',
    ]);
    expect(count(true, true)).toEqual(['base', 'insideEnabledForm', 'insideEnabledFormLabelInside']);
  });

  // At the start or the top the label stands outside the box, so the box holds "value" alone;
  // otherwise it holds "Labelvalue". The last row has no label to put outside.
  it.each([
    ['start', 'Label', true],
    ['top', 'Label', true],
    ['inside', 'Label', false],
    [undefined, 'Label', false],
    ['start', undefined, false],
  ])('has its label at the edge %s', (labelEdge, label, isOutside) => {
    host = show(
      <FormContext.Provider value={{ isFormLayout: true }}>
        <ReadonlyTextField label={label} labelEdge={labelEdge} inlineUserAssistance=" !">
          value
        </ReadonlyTextField>
      </FormContext.Provider>,
    );
    expect(host.textContent).toBe(`${label ?? ''}value !`);
    expect(getText('[class*="insideEnabledForm"]')).toBe(isOutside ? 'value' : `${label ?? ''}value`);
  });
});

it('is as high as a button, with the label inside', () => {
  const field = { label: 'Order', labelEdge: 'inside', value: '4' } as const;
  host = show(
    <FormContext.Provider value={{ isFormLayout: true }}>
      <InputText {...field} prefix="No." />
      <InputText {...field} isReadonly />
    </FormContext.Provider>,
  );
  expect([...host.children].map((element) => element.getBoundingClientRect().height)).toEqual([44, 44]);
});

it('lets the classes of a field win over those given', () => {
  host = show(<StyledTextField hasInsideLabel class="mine" id="field" />);
  // The given class is dropped altogether, not merged.
  expect(find('#field').className).toBe('zq-form-control zq-form-control-label-inside zq-text-field');
});

it('joins the ids that there are', () => {
  // Empty ids are skipped, and with none left the result is undefined rather than "", so an
  // attribute set from it is left out.
  expect([mergeIds('', undefined, 'a', 'b'), mergeIds('', null)]).toEqual(['a b', undefined]);
});
