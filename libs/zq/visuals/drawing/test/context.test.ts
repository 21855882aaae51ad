/*
 * Checks how a context ties a drawing to its element on the page: ids, visibility, coordinates,
 * what assistive technology is told, and which component the keyboard reaches. Tests change the
 * style or the attributes of real elements and compare the answers with what the browser measures
 * or holds. Agent is shared by all contexts, so the tests that change it put it back.
 */
import { afterEach, describe, expect, it, onTestFinished } from 'vitest';
import { Agent } from '../page/agent';
import { Displayable } from '../scene/displayable';
import { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

/**
 * For a test in which the element has its attributes before the context is created; makeContext
 * hands out an element that already has one.
 */
function makeContainer(markup = ''): HTMLElement {
  const container = document.createElement('div');
  container.innerHTML = markup;
  document.body.append(container);
  return container;
}

describe('the drawing of an element', () => {
  it('has ids made from that of the drawing, or else of its own', () => {
    const named = makeContext('c1');
    expect(named.getSvgDocument().id).toBe('c1_svg');
    expect(named.getStage().getElem().id).toBe('c1_stage');
    const [first, second] = [makeContext(), makeContext()].map((context) => context.getStage().getElem().id);
    expect(first).toMatch(/^_lumo\d+_stage$/);
    expect(second).not.toBe(first);
    expect(makeContext().getSvgDocument().id).toBe('');
  });

  it('can be drawn while its element is shown', () => {
    const context = makeContext();
    const container = context.getContainer();
    expect(context.isReadyToRender()).toBe(true);
    container.style.display = 'none';
    expect(context.isReadyToRender()).toBe(false);
    // Replaces the whole style, display: none included. A fixed element has no offsetParent
    // although it is shown, so a missing offsetParent alone must not count as hidden.
    container.style.cssText = 'position: fixed';
    expect(context.isReadyToRender()).toBe(true);
    context.destroy();
    expect(context.isReadyToRender()).toBe(false);
  });

  it('looks once a render whether anybody sees it', () => {
    const context = makeContext();
    context.getContainer().style.top = '-1000px';
    expect(context.isOffscreen()).toBe(true);
    context.getContainer().style.top = '0';
    // The first answer is kept although the element is back in view. Passing true measures again,
    // and after isReadyToRender the plain call is up to date too.
    expect(context.isOffscreen()).toBe(true);
    expect(context.isOffscreen(true)).toBe(false);
    context.isReadyToRender();
    expect(context.isOffscreen()).toBe(false);
  });

  it('knows its place on the page', () => {
    const context = makeContext();
    expect(context.pageToStageCoords(25, 30)).toEqual({ x: 5, y: 20 });
    expect(context.stageToPageCoords(5, 20)).toEqual({ x: 25, y: 30 });
    Object.assign(context.getContainer().style, { border: '2px solid', padding: '5px 9px' });
    // The container lies at (20, 10), and now border and padding push the drawing further in: 20 +
    // 2 + 9 + 5 = 36 across and 10 + 2 + 5 + 20 = 37 down.
    expect(context.stageToPageCoords(5, 20)).toEqual({ x: 36, y: 37 });
    const { x, y } = context.getStage().getElem().getBoundingClientRect();
    expect(context.pageToStageCoords(x, y)).toEqual({ x: 0, y: 0 });
  });

  // Runs once under the browser's own name and once as safari, so that whatever depends on the
  // name gives the same place.
  it.each([Agent.browser, 'safari'])('knows its place where the page shows it smaller, in %s', (browser) => {
    const context = makeContext();
    const own = Agent.browser;
    Object.assign(Agent, { browser });
    onTestFinished(() => void Object.assign(Agent, { browser: own }));
    const shape = new Rect(context, 40, 30, 10, 10);
    context.getStage().addChild(shape);
    context.getContainer().style.transform = 'scale(0.5)';
    const { x, y } = shape.getElem().getBoundingClientRect();
    // At half size the shape is only 20 and 15 pixels from the corner on the page, yet its place
    // in the drawing stays (40, 30).
    expect(context.pageToStageCoords(x, y)).toEqual({ x: 40, y: 30 });
    expect(context.stageToPageCoords(40, 30)).toEqual({ x, y });
  });

  it('knows its place also where the body scrolls instead of the window', () => {
    const root = document.documentElement;
    // While the root's overflow is visible, browsers hand that of the body on to the window;
    // hidden here makes the body scroll by itself.
    root.style.overflow = 'hidden';
    document.body.style.cssText = 'position: relative; height: 200px; min-height: 0; overflow: auto';
    const context = makeContext();
    document.body.scrollTop = 50;
    const { y } = context.getSvgDocument().getBoundingClientRect();
    const { pageY } = new MouseEvent('click', { clientY: y + 20 });
    // Makes sure that the body did scroll. pageY counts only the scrolling of the window, so the
    // context must not expect the 50 to be in it.
    expect(document.body.scrollTop).toBe(50);
    expect(context.pageToStageCoords(0, pageY).y).toBe(20);
    root.removeAttribute('style');
  });

  it('takes all spellings of a list of fonts for one', () => {
    const context = makeContext();
    expect(context._normalizeFontFamily('"Noto Sans", serif')).toBe(
      context._normalizeFontFamily("'Noto Sans',serif"),
    );
  });
});

describe('what assistive technology learns', () => {
  afterEach(() => Agent.setEnvironmentTest(false));

  it('keeps the role and the label that an application gave', () => {
    const container = makeContainer();
    container.setAttribute('role', 'img');
    container.setAttribute('aria-label', 'Output');
    const context = new LumoContext(container);
    context.setAriaRole('application');
    context.setAriaLabel('Chart');
    context.setActiveElement(new Displayable(context));
    expect(container.getAttribute('role')).toBe('img');
    expect(container.getAttribute('aria-label')).toBe('Output');
    // The label is taken, so the text goes into the description instead. With the role img no
    // active descendant is named either.
    expect(container.getAttribute('aria-description')).toBe('Chart');
    expect(container.hasAttribute('aria-activedescendant')).toBe(false);
  });

  it('keeps the label that an application gives to a drawing that is there', () => {
    const context = makeContext();
    const container = context.getContainer();
    context.setAriaLabel('Chart');
    container.setAttribute('aria-label', 'Press 5');
    context.setAriaLabel('Chart');
    // The label is no longer the one that the drawing wrote, so it stays even when the drawing
    // sets its own text again.
    expect(container.getAttribute('aria-label')).toBe('Press 5');
    expect(container.getAttribute('aria-description')).toBe('Chart');
  });

  it('speaks a label without its markup, and takes it back', () => {
    const context = makeContext();
    const container = context.getContainer();
    context.setAriaLabel('<b>Hall 3</b>\nload < 5');
    // Tags go and the line break becomes a semicolon, while a less-than sign that opens no tag
    // stays.
    expect(container.getAttribute('aria-label')).toBe('Hall 3; load < 5');
    context.setAriaLabel('');
    expect(container.hasAttribute('aria-label')).toBe(false);
  });

  it('gives the active item an id for as long as it is active', () => {
    Agent.setEnvironmentTest(true);
    const context = makeContext();
    context.setAriaRole('application');
    const [item, named] = [new Displayable(context, 'g', 'a'), new Displayable(context, 'g', 'b')];
    item.setAriaProperty('label', 'Press');
    named.setId('b', true);
    // The label is held back until the item is active. The id comes then too, because
    // aria-activedescendant can refer to an element only by its id.
    expect(item.getElem().hasAttribute('aria-label')).toBe(false);

    context.setActiveElement(item);
    expect(item.getElem().getAttribute('aria-label')).toBe('Press');
    expect(item.getElem().id).toBe('_lumoActiveElement_a');
    expect(context.getContainer().getAttribute('aria-activedescendant')).toBe('_lumoActiveElement_a');

    context.setActiveElement(named);
    expect(item.getElem().id).toBe('');
    context.setActiveElement(item);
    // An id given by setId outlasts the active state, unlike the one made up for the first item.
    expect(named.getElem().id).toBe('b');
  });
});

describe('the keyboard', () => {
  it('comes in at the end from which the user tabs, and goes to one component alone', () => {
    const context = makeContext();
    const container = context.getContainer();
    container.tabIndex = 0;
    const heard: string[] = [];
    const components = ['chart', 'legend', 'axis'].map((id) => {
      const component = new Displayable(context, 'g', id);
      for (const type of ['focus', 'keydown']) {
        component.addEvtListener(type, () => heard.push(`${id} ${type}`));
      }
      return component;
    });
    const press = (shiftKey: boolean) =>
      container.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 9, shiftKey }));

    press(false);
    // Without a focus array each component hears the key. splice(0) also empties the log for the
    // next step.
    expect(heard.splice(0)).toEqual(['chart keydown', 'legend keydown', 'axis keydown']);

    context.setKeyboardFocusArray(components);
    expect(context.setCurrentKeyboardFocus(components[1])).toBe(true);
    container.dispatchEvent(new FocusEvent('focus'));
    // A focus event does not tell the direction, so nothing is passed on until Tab arrives. With
    // Shift the user comes from behind, so axis gets the keyboard, although legend had been made
    // current.
    expect(heard).toEqual([]);
    press(true);
    expect(heard.splice(0)).toEqual(['axis focus', 'axis keydown']);
    expect(context.getCurrentKeyboardFocus()).toBe(components[2]);
    expect(context.setCurrentKeyboardFocus(new Displayable(context))).toBe(false);

    context.destroy();
    press(false);
    expect(heard).toEqual([]);
  });
});
