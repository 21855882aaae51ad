/*
 * Opens menus, modals, panels and tips in the page and checks where the focus goes, which presses
 * close them and where they stand. MenuButton and ModalButton hold the open state that the
 * surfaces ask to change through callbacks, and the mocks onAction and onClose record what was
 * reported. Surfaces appear and take the focus some time after the event, so tests poll for that
 * before they go on. Where something must not happen, they wait for a timer or look at the calls
 * instead.
 */
import { type ComponentChildren, createRef, render } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import 'zqs/zqpopupcore';
import { DomUtils } from 'zqs/zqdomutils';
// Has trees rendered later than the virtual-DOM library does by itself.
import 'zqs/zqvcomponent';
import { tap } from '../../libs/zq/test/fingers';
import { takePointerAway } from '../../libs/zq/test/page';
import { Button as PackButton } from '../buttons/button';
import { Floating, type FloatingProps } from '../floating/floating';
import { Modal, type ModalProps } from '../floating/modal';
import { type TooltipOptions, useTooltip } from '../floating/tooltip';
import { makeTriggers } from '../floating/tooltip-triggers';
import { WindowOverlay } from '../floating/window-overlay';
import { FocusTrap } from '../focus/focus-trap';
import { List } from '../lists/list';
import { Menu, MenuItem } from '../menus/menu';
import { show, showAgain } from './fixtures';

let host: HTMLElement;
afterEach(() => render(null, host));

/**
 * The assertion is for the types only. At run time this is null when nothing matches, which the
 * tests of closing rely on.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const getButton = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)!;
/**
 * Tells the focused element by its role or else by its text. A container without a role therefore
 * shows up as the text of all that it holds.
 */
const getFocused = () => document.activeElement?.getAttribute('role') ?? document.activeElement?.textContent;

const onAction = vi.fn();
const onClose = vi.fn();
beforeEach(() => {
  onAction.mockClear();
  onClose.mockClear();
});

function MenuButton({ name = 'Menu' }) {
  const [isOpen, setIsOpen] = useState(false);
  const anchorRef = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button ref={anchorRef} type="button" onClick={() => setIsOpen(!isOpen)}>
        {name}
      </button>
      <Menu
        isOpen={isOpen}
        anchorRef={anchorRef}
        onClose={(detail) => {
          onClose(detail);
          setIsOpen(false);
        }}
      >
        <MenuItem label="Start" onAction={() => onAction('start')} />
        <MenuItem label="Calibrate" isDisabled onAction={() => onAction('calibrate')} />
        <MenuItem label="Stop" onAction={() => onAction('stop')} />
      </Menu>
    </>
  );
}

function ModalButton({ children }: { children?: ComponentChildren }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        Open
      </button>
      <Modal isOpen={isOpen} onBackdropClick={() => setIsOpen(false)}>
        <div role="dialog" style={{ width: 200, height: 200, background: 'white' }}>
          {children}
          <button type="button" onClick={() => setIsOpen(false)}>
            Done
          </button>
        </div>
      </Modal>
    </>
  );
}

describe('a menu', () => {
  it('is led through by the keyboard, which goes back to where it was', async () => {
    host = show(<MenuButton />);
    getButton('Menu').focus();
    await userEvent.keyboard('{Enter}');
    await expect.poll(getFocused).toBe('menu');
    // The release of that key chose nothing.
    expect(onAction).not.toHaveBeenCalled();
    // The arrows go round: up to Stop, down to Start and down to Calibrate. That one is disabled,
    // so Enter neither acts nor closes the menu, and End can still lead to Stop.
    await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}{Enter}');
    expect(onAction).not.toHaveBeenCalled();
    await userEvent.keyboard('{End}{Enter}');
    expect(onAction.mock.calls).toEqual([['stop']]);
    expect(onClose.mock.calls).toEqual([[{ reason: 'dismissed' }]]);
    await expect.poll(getFocused).toBe('Menu');
    expect(find('[role="menu"]')).toBeNull();
  });

  it.each(['{Tab}', '{Escape}'])('closes by %s', async (key) => {
    host = show(
      <>
        <MenuButton />
        <button type="button">Next</button>
      </>,
    );
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    await userEvent.keyboard(key);
    // Even Tab returns to the menu's button and not to the next one.
    await expect.poll(getFocused).toBe('Menu');
  });

  it('closes by a click elsewhere, whoever stops that click, and leaves the focus there', async () => {
    host = show(
      <>
        <MenuButton />
        <button type="button" onClick={(event) => event.stopPropagation()}>
          Next
        </button>
      </>,
    );
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    await userEvent.click(getButton('Next'));
    expect(onClose.mock.calls).toEqual([[{ reason: 'outsideClick', target: getButton('Next') }]]);
    await expect.poll(() => find('[role="menu"]')).toBeNull();
    // After a press outside the focus belongs to what was pressed. Giving it back to the menu's
    // button, as after a choice, would take it from there.
    expect(getFocused()).toBe('Next');
  });

  it.each(['mouse', 'finger'])('closes by a press on a disabled button by %s', async (hand) => {
    host = show(
      <>
        <MenuButton />
        <button type="submit" disabled>
          Save
        </button>
      </>,
    );
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    const button = getButton('Save');
    const { x, y } = button.getBoundingClientRect();
    // The menu only listens once it has been painted.
    const press = async () => {
      if (hand === 'mouse') await userEvent.click(button, { force: true });
      else await tap({ x: x + 5, y: y + 5 });
      return find('[role="menu"]');
    };
    await expect.poll(press).toBeNull();
  });

  it('is closed by the button that opened it, and stays so', async () => {
    host = show(<MenuButton />);
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    await userEvent.click(getButton('Menu'));
    await expect.poll(() => find('[role="menu"]')).toBeNull();
    expect(onClose).not.toHaveBeenCalled();
  });
});

describe('a modal', () => {
  it('keeps the focus, and gives it back', async () => {
    host = show(
      <ModalButton>
        <button type="button">First</button>
      </ModalButton>,
    );
    await userEvent.click(getButton('Open'));
    await expect.poll(getFocused).toBe('First');
    // First is where the trap begins, so going backwards wraps to Done, and going forwards from
    // there wraps to First.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(getFocused()).toBe('Done');
    await userEvent.keyboard('{Tab}');
    expect(getFocused()).toBe('First');
    await userEvent.click(getButton('Done'));
    await expect.poll(getFocused).toBe('Open');
  });

  it('keeps the focus also where nothing can have it', async () => {
    host = show(
      <Modal isOpen>
        <p>Wait</p>
      </Modal>,
    );
    // Nothing inside can be focused, so the modal itself takes the focus, and its whole text is
    // “Wait”. Tab in either direction has to leave it there.
    await expect.poll(getFocused).toBe('Wait');
    await userEvent.keyboard('{Tab}{Tab}{Shift>}{Tab}{/Shift}');
    expect(getFocused()).toBe('Wait');
  });

  it('leads the focus to controls that elements make later, and back to one', async () => {
    const field = createRef<HTMLElementTagNameMap['zq-input-text']>();
    const opener = createRef<HTMLElementTagNameMap['zq-button']>();
    const Page = ({ isOpen = true, ...props }: Partial<ModalProps>) => (
      <div data-zq-binding-provider="none">
        <zq-button ref={opener} label="Open" />
        <Modal isOpen={isOpen} restoreFocusRef={opener} {...props}>
          <zq-input-text id="first" />
          <button type="button">Done</button>
          <zq-input-text ref={field} id="second" />
        </Modal>
      </div>
    );
    // The focus lands on a control within the element, so the way up to the element tells which
    // one it is.
    const getPlace = () => document.activeElement?.closest('zq-input-text, zq-button');
    host = show(<Page />);
    await expect.poll(() => getPlace()?.id).toBe('first');
    showAgain(host, <Page isOpen={false} />);
    await expect.poll(getPlace).toBe(opener.current);
    // Opened again with autoFocusRef, the modal must prefer the named field to the first one.
    showAgain(host, <Page autoFocusRef={field} />);
    await expect.poll(() => getPlace()?.id).toBe('second');
  });

  it('leads the focus to its controls and back also where a row of a list has opened it', async () => {
    const data = { offset: 0, data: [{ data: 'Lathe', metadata: { key: 1 } }], totalSize: 1 };
    host = show(
      <List data={data}>
        {() => (
          <ModalButton>
            <PackButton>Delete</PackButton>
          </ModalButton>
        )}
      </List>,
    );
    await userEvent.click(getButton('Open'));
    // The button inside the row's modal must be reachable by Tab, so the test waits for its
    // tabIndex to be 0. The trap holds two controls, so two Tabs from Delete lead back to it.
    await expect.poll(() => getButton('Delete')?.tabIndex).toBe(0);
    await userEvent.keyboard('{Tab}{Tab}');
    await expect.poll(getFocused).toBe('Delete');
    await userEvent.click(getButton('Done'));
    await expect.poll(getFocused).toBe('Open');
  });

  it('leaves the focus to the next one', async () => {
    // One render closes the first modal and opens the second. The closing one must not give the
    // focus back after the other has taken it.
    const Both = ({ isSecond = false }) => (
      <>
        <Modal key="1" isOpen={!isSecond}>
          <button type="button">One</button>
        </Modal>
        <Modal key="2" isOpen={isSecond}>
          <button type="button">Two</button>
        </Modal>
      </>
    );
    host = show(<Both />);
    await expect.poll(getFocused).toBe('One');
    showAgain(host, <Both isSecond />);
    await expect.poll(getFocused).toBe('Two');
    // A focus that is given back late would come only after the poll has passed, so a timer is
    // awaited before the second look.
    await new Promise((resolve) => setTimeout(resolve));
    expect(getFocused()).toBe('Two');
  });

  it('takes the focus from nobody who works elsewhere', async () => {
    const Page = ({ isOpen = true }) => (
      <>
        <button type="button">Elsewhere</button>
        {isOpen && (
          <FocusTrap>
            <button type="button">Inside</button>
          </FocusTrap>
        )}
      </>
    );
    host = show(<Page />);
    expect(getFocused()).toBe('Inside');
    // The focus is moved by code, past the trap's handling of Tab. When the trap goes, it may give
    // the focus back only if it still has it.
    getButton('Elsewhere').focus();
    showAgain(host, <Page isOpen={false} />);
    await new Promise((resolve) => setTimeout(resolve));
    expect(getFocused()).toBe('Elsewhere');
  });

  it('hears only of presses that begin and end on its backdrop', async () => {
    const onBackdropClick = vi.fn();
    host = show(
      <Modal isOpen onBackdropClick={onBackdropClick}>
        <p>Text</p>
      </Modal>,
    );
    const content = await vi.waitUntil(() => find('p'));
    const container = content.closest<HTMLElement>('[class*="container"]')!;
    // Splits a click into its parts, so that it can begin on one element and end on another, as
    // when a user selects text and lets go beside it.
    const press = (down: Element, up: Element) => {
      down.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
      up.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
      // What the two have in common gets the click.
      const target = down === up ? down : container;
      target.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    };
    press(content, content);
    press(container, content);
    press(content, container);
    expect(onBackdropClick).not.toHaveBeenCalled();
    press(container, container);
    expect(onBackdropClick).toHaveBeenCalledOnce();
    // Repeated after the press that counted, since a remembered press on the backdrop must not
    // make this one count too.
    press(content, container);
    expect(onBackdropClick).toHaveBeenCalledOnce();
  });

  it('gives the focus back to the button whose menu has opened it, also when the user presses beside it', async () => {
    const Page = () => {
      const [isMenuOpen, setIsMenuOpen] = useState(false);
      const [isOpen, setIsOpen] = useState(false);
      const anchorRef = useRef<HTMLButtonElement>(null);
      return (
        <>
          <button ref={anchorRef} type="button" onClick={() => setIsMenuOpen(true)}>
            Menu
          </button>
          <Menu isOpen={isMenuOpen} anchorRef={anchorRef} onClose={() => setIsMenuOpen(false)}>
            <MenuItem label="Move" onAction={() => setIsOpen(true)} />
          </Menu>
          <Modal isOpen={isOpen} onBackdropClick={() => setIsOpen(false)}>
            <button type="button">Done</button>
          </Modal>
        </>
      );
    };
    host = show(<Page />);
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    await userEvent.click(find('[role="menuitem"]'));
    await expect.poll(getFocused).toBe('Done');
    await userEvent.click(find('[class*="container"]'), { position: { x: 5, y: 5 } });
    await expect.poll(getFocused).toBe('Menu');
  });

  it('stays when a press beside it closes a menu of its content', async () => {
    host = show(
      <ModalButton>
        <MenuButton />
      </ModalButton>,
    );
    await userEvent.click(getButton('Open'));
    await expect.poll(getFocused).toBe('Menu');
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    const backdrop = find('[role="dialog"]').closest<HTMLElement>('[class*="container"]')!;
    // Both presses hit the same spot. The first closes only the menu and returns the focus to its
    // button inside the modal, and the second, with no menu open, closes the modal.
    await userEvent.click(backdrop, { position: { x: 5, y: 5 } });
    await expect.poll(getFocused).toBe('Menu');
    await userEvent.click(backdrop, { position: { x: 5, y: 5 } });
    await expect.poll(getFocused).toBe('Open');
  });

  it('lies below what is opened from it', async () => {
    host = show(
      <ModalButton>
        <MenuButton />
      </ModalButton>,
    );
    await userEvent.click(getButton('Open'));
    await expect.poll(getFocused).toBe('Menu');
    await userEvent.click(getButton('Menu'));
    await expect.poll(getFocused).toBe('menu');
    // Playwright clicks only what nothing covers.
    await userEvent.click(document.querySelectorAll('[role="menuitem"]')[2]);
    expect(onAction.mock.calls).toEqual([['stop']]);
    await expect.poll(getFocused).toBe('Menu');
    // While the modal is open, its content must not count as lying within the place that the modal
    // was opened from.
    expect(DomUtils.isLogicalAncestorOrSelf(getButton('Open').parentElement!, getButton('Menu'))).toBe(false);
    await userEvent.click(getButton('Done'));
    await expect.poll(getFocused).toBe('Open');
    expect(document.querySelector('.zq-popup-overlay')).toBeNull();
  });
});

it('covers the window without keeping anybody from the page', async () => {
  const onClick = vi.fn();
  host = show(
    <>
      <button type="button" onClick={onClick}>
        Below
      </button>
      <WindowOverlay>note</WindowOverlay>
    </>,
  );
  // Playwright refuses to click what something else covers, so this fails if the overlay takes the
  // pointer.
  await userEvent.click(getButton('Below'));
  expect(onClick).toHaveBeenCalledOnce();
});

function Panel({ size, ...props }: Omit<FloatingProps, 'anchorRef'> & { size?: number }) {
  const anchorRef = useRef<HTMLDivElement>(null);
  return (
    <>
      <div
        id="anchor"
        ref={anchorRef}
        style={{ position: 'fixed', top: 200, left: 200, width: size ?? 60, height: size ?? 40 }}
      />
      <Floating {...props} anchorRef={anchorRef}>
        <p id="content" style={{ width: 100, height: 50, margin: 0 }} />
      </Floating>
    </>
  );
}

describe('a panel', () => {
  // The gap of 5 lies along the main axis only. At bottom-start the top is 240 + 5 = 245, and the
  // left is 200, or in rtl 260 - 100 = 160, where the right edges meet. At end-top the left is 260
  // + 5 = 265, or in rtl 200 - 5 - 100 = 95.
  it.each([
    ['ltr', 'bottom-start', 200, 245],
    ['rtl', 'bottom-start', 160, 245],
    ['ltr', 'end-top', 265, 200],
    ['rtl', 'end-top', 95, 200],
    ['ltr', 'top-start-corner', 100, 145],
    ['rtl', 'top-start-corner', 260, 145],
    ['ltr', 'end-bottom-corner', 265, 240],
    ['rtl', 'end-bottom-corner', 95, 240],
  ] as const)('stands in %s at %s', async (direction, placement, left, top) => {
    host = show(<Panel placement={placement} offsetValue={{ mainAxis: 5, crossAxis: 0 }} />, { direction });
    await expect
      .poll(() => {
        const box = find('#content').getBoundingClientRect();
        return [Math.round(box.left), Math.round(box.top)];
      })
      .toEqual([left, top]);
  });

  it.each([
    ['top-start-corner', 'bottomright'],
    ['top-end-corner', 'bottomleft'],
    ['end-bottom-corner', 'topleft'],
  ] as const)('stands beyond the corner of something small, too: %s', async (placement, corner) => {
    host = show(<Panel placement={placement} size={16} hasTail />);
    // Names the corner of the panel that touches the anchor, within a pixel. “bottomright” means
    // that the panel ends above and before it. If no edges meet, “false” appears in the text and
    // the comparison fails.
    const getCorner = () => {
      const [panel, anchor] = ['#content', '#anchor'].map((id) => find(id).getBoundingClientRect());
      const isAt = (one: number, other: number) => Math.abs(one - other) < 1;
      const vertical = isAt(panel.bottom, anchor.top) ? 'bottom' : isAt(panel.top, anchor.bottom) && 'top';
      const horizontal = isAt(panel.right, anchor.left) ? 'right' : isAt(panel.left, anchor.right) && 'left';
      return `${vertical}${horizontal}`;
    };
    await expect.poll(getCorner).toBe(corner);
    // The tail is held by the inline edges that are set on it. The filter goes through vertical
    // edges first, so the name is built like the one of the panel's corner.
    const getTailCorner = () => {
      const { style } = find('#content').nextElementSibling as HTMLElement;
      return ['top', 'bottom', 'left', 'right'].filter((edge) => style.getPropertyValue(edge)).join('');
    };
    await expect.poll(getTailCorner).toBe(corner);
  });

  it('goes to the side where there is room, and follows its anchor', async () => {
    host = show(<Panel placement="top" />);
    const getSide = () =>
      find('#content').getBoundingClientRect().top > find('#anchor').getBoundingClientRect().top;
    await expect.poll(getSide).toBe(false);
    // At 200 there is room for 50 pixels above the anchor, at 10 there isn't, so the panel must
    // change sides. Only a style changes here, without a render or a scroll.
    find('#anchor').style.top = '10px';
    await expect.poll(getSide).toBe(true);
  });
});

it('shows no panel whose anchor has been scrolled out of sight', async () => {
  // Scroller and panel are two separate trees. The first must be rendered before the second, since
  // that is what fills this reference.
  const anchorRef = { current: null as HTMLDivElement | null };
  host = show(
    <div id="scroller" style={{ height: 100, overflow: 'auto' }}>
      <div ref={anchorRef} style={{ height: 30, marginBottom: 500 }}>
        anchor
      </div>
    </div>,
  );
  const panel = show(
    <Floating anchorRef={anchorRef}>
      <p id="content">panel</p>
    </Floating>,
  );
  // Counts a panel with an opacity of 0 as unseen, which checkVisibility does only when asked.
  const isSeen = () => find('#content').checkVisibility({ opacityProperty: true });
  await expect.poll(() => find('#content').getBoundingClientRect().top).toBeGreaterThan(0);
  expect(isSeen()).toBe(true);
  // The anchor is 30 pixels high, so scrolling by 200 takes it out entirely, and the margin below
  // it makes that distance possible.
  find('#scroller').scrollTop = 200;
  await expect.poll(isSeen).toBe(false);
  find('#scroller').scrollTop = 0;
  await expect.poll(isSeen).toBe(true);
  // The shared clean-up empties only the host, so the second tree is removed here.
  render(null, panel);
});

describe('a tip', () => {
  const Button = ({ isDisabled = false, text = 'Saves it all', ...options }: TooltipOptions) => {
    const { tooltipContent, tooltipProps } = useTooltip({ ...options, text, isDisabled });
    return (
      <>
        <button type="button" {...tooltipProps}>
          Save
        </button>
        {tooltipContent}
      </>
    );
  };
  const getTip = () => find('[role="tooltip"]')?.textContent;

  it('comes with the pointer, stays while that is on it, and goes by Escape', async () => {
    host = show(<Button />);
    await userEvent.hover(getButton('Save'));
    await expect.poll(getTip).toBe('Saves it all');
    expect(getButton('Save').getAttribute('aria-describedby')).toBe(find('[role="tooltip"]').id);
    // The pointer leaves the button for the tip, which must not close it. Hovering gives no focus,
    // so Escape has to work although the button doesn't have it.
    await userEvent.hover(find('[role="tooltip"]'));
    await userEvent.keyboard('{Escape}');
    await expect.poll(getTip).toBeUndefined();
  });

  it('goes with the finger, also when what that has touched is drawn anew meanwhile', () => {
    const toggle = vi.fn();
    const { anchorHandlers } = makeTriggers({ toggle, move() {} }, () => false);
    // It takes the end of the touch along, out of the element with the tip.
    const target = document.createElement('i');
    const { onTouchStart, onFocusIn } = anchorHandlers as Record<string, (event: object) => void>;
    onTouchStart({ currentTarget: document.body, target });
    // A meter that is turned past its end gives itself the focus.
    onFocusIn({ currentTarget: document.body, target: { matches: () => true } });
    target.dispatchEvent(new Event('touchend'));
    // The focus that comes during the touch must not call toggle again, so there are exactly two
    // calls.
    expect(toggle.mock.calls).toEqual([[true], [false]]);
  });

  it('goes when the user presses the element, and comes again another time', async () => {
    host = show(<Button />);
    for (let time = 0; time < 2; time++) {
      await userEvent.hover(getButton('Save'));
      await expect.poll(getTip).toBe('Saves it all');
      await userEvent.click(getButton('Save'));
      await expect.poll(getTip).toBeUndefined();
      // The pointer has to leave first, or the next hover would not enter the button again.
      await takePointerAway();
    }
  });

  it('comes with the focus of the keyboard, and goes when it is disabled, for nobody to find it later', async () => {
    host = show(<Button />);
    await userEvent.keyboard('{Tab}');
    await expect.poll(getTip).toBe('Saves it all');
    showAgain(host, <Button isDisabled />);
    await expect.poll(getTip).toBeUndefined();
    // The focus leaves while the tip is disabled. Once enabled, the tip must not come from what
    // was remembered of that focus, and half a second is waited to see that it doesn't.
    getButton('Save').blur();
    showAgain(host, <Button />);
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(getTip()).toBeUndefined();
    await userEvent.hover(getButton('Save'));
    await expect.poll(getTip).toBe('Saves it all');
  });

  it('goes with the pointer, also once it no longer tells a value', async () => {
    host = show(<Button variant="datatip" />);
    await userEvent.hover(getButton('Save'));
    await expect.poll(getTip).toBe('Saves it all');
    // The variant changes while the tip is shown, and the handlers of the new one must still close
    // what the old one opened.
    showAgain(host, <Button />);
    await takePointerAway();
    await expect.poll(getTip).toBeUndefined();
  });

  it('never comes without a text', () => {
    // Running all timers at once covers whatever delay a tip has, so its absence isn't merely a
    // matter of looking too early.
    vi.useFakeTimers();
    host = show(<Button text="" />);
    getButton('Save').dispatchEvent(new PointerEvent('pointerenter'));
    vi.runAllTimers();
    expect(getTip()).toBeUndefined();
  });
});
