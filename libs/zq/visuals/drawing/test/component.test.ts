/*
 * Checks what a component gets from its base classes: options laid over defaults, the ready event,
 * labels, the message for missing data, tips around animations and definitions shared on a page.
 * Small subclasses that draw nothing of their own take the part of a chart and make inner methods
 * callable. Some events are sent by script, while the test of the tips moves the browser's real
 * pointer, so its steps depend on where the pointer was left.
 */
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { takePointerAway } from '../../../test/page';
import { Rectangle } from '../geometry/rectangle';
import type { LumoContext } from '../scene/rendering-context';
import {
  Animator,
  BaseComponent,
  BaseComponentDefaults,
  EventManager,
  type InputEvent,
  KeyboardHandler,
  type LogicalObject,
  SelectionHandler,
} from '../zqlumo-toolkit';
import { makeContext } from './make-context';
import { Item } from './make-item';

interface Options {
  skin?: string;
  style: { color: string; size: number };
  animationOnDisplay: string;
  animationDuration: number | string;
  data?: object;
  translations?: Record<string, string>;
}

const DEFAULTS = {
  brevin: { style: { color: 'red', size: 1 }, animationOnDisplay: 'auto', animationDuration: 500 },
};

class Defaults extends BaseComponentDefaults<Options> {
  constructor(context?: LumoContext) {
    super(DEFAULTS, context);
  }
}

/**
 * Draws nothing. Options is assigned again after SetOptions, so the steps that follow see the
 * application's options merged with the defaults; RenderComplete comes last, when size and label
 * have been dealt with.
 */
class Component extends BaseComponent<Options> {
  override render(options: Partial<Options> | null, width: number, height: number): void {
    this.SetOptions(options);
    this.Options = new Defaults(this.context).calcOptions(options);
    this.Width = width;
    this.Height = height;
    this.UpdateAriaAttributes();
    this.RenderComplete();
  }
}

describe('defaults', () => {
  it('lie under what the application says, and stay as they are', () => {
    const defaults = new Defaults();
    const options = defaults.calcOptions({ style: { color: 'blue' } as Options['style'] });
    expect(options.style).toEqual({ color: 'blue', size: 1 });
    options.style.size = 5;
    defaults.getDefaults().style.size = 6;
    // Both objects changed above must be copies, or red and 1 would be gone here. A skin name that
    // DEFAULTS does not have gets the values of the one that is there.
    expect(new Defaults().getDefaults('unknown').style).toEqual({ color: 'red', size: 1 });
  });

  it('hold where a page binds null to a record', () => {
    expect(new Defaults().calcOptions({ style: null } as never).style).toEqual({ color: 'red', size: 1 });
    // Null for a whole record counts as not given, but null for a single value inside it is kept.
    expect(new Defaults().calcOptions({ style: { size: null } } as never).style.size).toBeNull();
  });

  it.each([0, '0', '0s'])('turn animations off that last %s', (animationDuration) => {
    const options = { animationDuration, animationOnDisplay: 'zoom' };
    expect(new Defaults().calcOptions(options).animationOnDisplay).toBe('none');
  });

  it('share data providers with the application', () => {
    const context = makeContext();
    context.dataProviderProps = ['data'];
    const data = { rows: [] };
    // toBe asks for the same object: what dataProviderProps names is passed on and not copied.
    expect(new Defaults(context).calcOptions({ data }).data).toBe(data);
  });
});

describe('a component', () => {
  it('tells its host that it is ready, and names itself', () => {
    const context = makeContext();
    const heard = vi.fn();
    const component = new Component(context, heard, context);
    context.getStage().addChild(component);
    const translations = {
      labelAndValue: '{0}: {1}',
      labelDataVisualization: 'Drawing',
      componentName: 'Load',
    };
    component.render({ translations }, 400, 300);
    expect(heard).toHaveBeenCalledExactlyOnceWith({ type: 'ready' }, component);
    expect(context.getContainer().getAttribute('aria-label')).toBe('Drawing: Load');
    expect(context.getContainer().getAttribute('role')).toBe('application');
  });

  it('lets the keyboard come to its message that there is no data, and leave it', () => {
    const context = makeContext();
    const component = new Component(context);
    const manager = new EventManager(context, null, component, component);
    manager.setKeyboardHandler(new KeyboardHandler(manager));
    manager.addListeners(component);
    context.getStage().addChild(component);
    const selection = new SelectionHandler(context, SelectionHandler.TYPE_SINGLE);
    manager.setSelectionHandler(selection);
    // The id is selected before there is any data, and neither an arrow key nor a click on the
    // message may drop it.
    selection.processInitialSelections(['M1'], []);
    const message = 'No machine has sent anything today';
    const space = new Rectangle(0, 0, 60, 20);
    const text = component.renderEmptyText(component, message, space, manager);
    // The message does not fit into 60 pixels, so the text is cut and its tooltip has to give the
    // whole.
    expect(text.isTruncated()).toBe(true);
    expect(manager.GetLogicalObject(text)?.getTooltip?.(null, 0, 0)).toBe(message);

    // Tells whether the key was kept from the browser. The event must be cancelable, or the answer
    // would be false whatever the handlers do.
    const press = (type: string, keyCode = 9) => {
      const event = new KeyboardEvent(type, { keyCode, cancelable: true });
      context.getContainer().dispatchEvent(event);
      return event.defaultPrevented;
    };
    context.getContainer().dispatchEvent(new FocusEvent('focus'));
    // Tab goes down on the element that is left and comes up on the one that is reached, so keyup
    // is the first that the container hears of it.
    press('keyup');
    expect(manager.getFocus()?.isShowingKeyboardFocusEffect?.()).toBe(true);
    press('keydown', 39);
    text.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // It comes back with the data.
    expect(selection.getSelectedIds()).toEqual(['M1']);
    // Tab is not taken here, so the browser can move the focus on and the user is not held in the
    // message.
    expect(press('keydown')).toBe(false);
    // New options take the message out of the cache, where it would otherwise still be found after
    // the data has come.
    component.SetOptions({});
    expect(component.getOptionsCache().getFromCache('noDataPeer')).toBeUndefined();
  });

  it('catches up with the mouse when an animation is over', async () => {
    const heard: string[] = [];
    class Manager extends EventManager {
      override ProcessRolloverEvent(_: InputEvent | null, object: LogicalObject, isOver: boolean) {
        heard.push(`${isOver ? 'to' : 'from'} ${object.getId?.()}`);
      }
    }
    class Moving extends Component {
      move() {
        const animator = new Animator(this.context, 1000);
        // This also runs when StopAnimation(true) cuts the animation short. Resuming here is what
        // makes up for the pointer's moves in the meantime.
        animator.setOnEnd(() => this.ResumeListening());
        this.PlayAnimation(animator);
      }
    }
    const context = makeContext();
    const component = new Moving(context);
    const manager = new Manager(context, null, component, component);
    component.EventManager = manager;
    manager.addListeners(component);
    context.getStage().addChild(component);
    const [first, second] = ['a', 'b'].map((name, i) => {
      const item = new Item(context, name, 50 + i * 100, 50);
      manager.associate(item, item);
      component.addChild(item);
      return item;
    });
    const tip = context.getTooltipManager();
    const show = vi.spyOn(tip, 'showTooltip');
    await userEvent.hover(first.getElem());
    const hide = vi.spyOn(tip, 'hideTooltip');
    const suspend = vi.spyOn(tip, 'suspendTooltip');
    manager.interruptTip();
    component.move();
    // With live data it would blink.
    expect([hide, suspend].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
    await userEvent.hover(second.getElem());
    expect(hide).toHaveBeenCalled();
    // The pointer is over the second item by now, but while things move no rollover is reported;
    // only the old tip is hidden.
    expect(heard).toEqual(['to a']);
    component.StopAnimation(true);
    // Leaving the first item and entering the second are made up for in this order, and the tip is
    // that of the item now under the pointer.
    expect(heard).toEqual(['to a', 'from a', 'to b']);
    expect(show.mock.lastCall?.[2]).toBe('Tip of b');
    component.move();
    await takePointerAway();
    component.StopAnimation(true);
    expect(heard.at(-1)).toBe('from b');
  });

  it('moves nothing under a hand, and only then listens to the window, which would keep it', () => {
    class Asking extends Component {
      mayMove = () => this.MayAnimate();
    }
    const component = new Asking(makeContext());
    // The spy lets calls through, so the listener that the touch adds is real and hears the
    // pointerup below.
    const listen = vi.spyOn(window, 'addEventListener');
    expect(component.mayMove()).toBe(true);
    expect(listen).not.toHaveBeenCalled();
    component.getCtx().getContainer().dispatchEvent(new TouchEvent('touchstart'));
    expect(component.mayMove()).toBe(false);
    window.dispatchEvent(new PointerEvent('pointerup'));
    expect(component.mayMove()).toBe(true);
    listen.mockRestore();
  });

  it('takes the definitions of the page with it when it is the last one', () => {
    const components = [0, 1].map(() => {
      const context = makeContext();
      context.getContainer().className = 'zq-lumobase';
      return new Component(context);
    });
    const marker = document.createElementNS('http://www.w3.org/2000/svg', 'marker');
    // The definitions go in through the first component but do not belong to it: they outlast it,
    // as the second may still use them.
    components[0].appendSharedDefs(marker);
    components[0].destroy();
    components[0].getCtx().getContainer().remove();
    expect(marker.isConnected).toBe(true);
    components[1].destroy();
    expect(marker.isConnected).toBe(false);
  });
});
