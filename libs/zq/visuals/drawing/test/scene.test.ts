/*
 * Checks the tree of displayables against the SVG elements it keeps in the page. The tree and the
 * elements must agree after each change in order, parent, transform or listeners, so many tests
 * look at both sides. Two turns deserve care: a shape that gets children is wrapped in a group and
 * unwrapped later, and boxes are worked out from the children where the page can not measure. A
 * new context and its stage are made before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Matrix } from '../geometry/matrix';
import { Point } from '../geometry/point';
import { Rectangle } from '../geometry/rectangle';
import { Agent } from '../page/agent';
import { Container } from '../scene/container';
import { Displayable } from '../scene/displayable';
import { DisplayableUtils } from '../scene/measuring';
import type { LumoContext } from '../scene/rendering-context';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

let context: LumoContext;
let stage: Container;

beforeEach(() => {
  context = makeContext();
  stage = context.getStage();
});

/**
 * Each rectangle is 10 by 20 at the origin of its parent, the size that the expected boxes below
 * are worked out from.
 */
function addRect(parent: Container = stage): Rect {
  const rect = new Rect(context, 0, 0, 10, 20);
  parent.addChild(rect);
  return rect;
}

describe('a displayable', () => {
  it('leaves out attributes that say nothing', () => {
    const group = new Container(context);
    group.setAlpha(0.5);
    group.setAlpha(1);
    group.setVisible(false);
    group.setVisible(true);
    group.setMatrix(new Matrix());
    // Each value was first moved away from its default or set to it directly, so this also shows
    // that going back removes the attribute.
    expect(group.getElem().attributes).toHaveLength(0);
    // A value this close to nothing is written as a plain 0.
    group.setAlpha(0.000001);
    expect(group.getElem().getAttribute('opacity')).toBe('0');
  });

  it('keeps the other parts of its transform when one is set', () => {
    const group = new Container(context);
    // Mirrored and turned, at an angle at which rounding shows.
    group.setMatrix(new Matrix(-2, 0, 0, 2).rotate((7 * Math.PI) / 180).translate(3, 4));
    const before = group.getMatrix();
    group.setTranslateX(10);
    // A mirrored matrix can be read as a negative scale on either axis, together with a turn.
    // Doubling and halving what the getter returns works whichever axis carries the sign.
    group.setScaleY(2 * group.getScaleY());
    group.setScaleY(group.getScaleY() / 2);
    expect(group.getMatrix().getA()).toBeCloseTo(before.getA());
    expect(group.getMatrix().getD()).toBeCloseTo(before.getD());
    expect([group.getTranslateX(), group.getTranslateY()]).toEqual([10, 4]);
  });

  it('comes back after it was shrunk to nothing', () => {
    const rect = addRect();
    rect.setTranslate(5, 6);
    // A scale of 0 wipes the four numbers that hold scale and turn, so nothing can be divided back
    // out of them. The later scale of 1 has to build them anew and keep the translation of 5, 6.
    rect.setScale(0, 0);
    expect(rect.getElem().getBoundingClientRect().width).toBe(0);
    rect.setScale(1, 1);
    expect(rect.getMatrix().equals(new Matrix(1, 0, 0, 1, 5, 6))).toBe(true);
  });

  it('finds points and boxes in the coordinates of others', () => {
    const group = new Container(context);
    stage.addChild(group);
    group.setTranslate(100, 50);
    const rect = addRect(group);
    rect.setScale(2, 2);
    // The point is doubled by the rectangle and then moved by the group: 100 + 2 and 50 + 2. The
    // same steps turn the box of 10 by 20 into 20 by 40 at 100, 50.
    expect(rect.localToStage(new Point(1, 1))).toEqual({ x: 102, y: 52 });
    expect(rect.stageToLocal(new Point(102, 52))).toEqual({ x: 1, y: 1 });
    expect(rect.getDimensions(stage)).toEqual(new Rectangle(100, 50, 20, 40));
    // The stage holds nothing but this rectangle, so its box, seen from the rectangle, is the
    // rectangle's own.
    expect(stage.getDimensions(rect)).toEqual(new Rectangle(0, 0, 10, 20));
  });

  it('is measured where it may not be drawn, and goes back to its place', () => {
    const group = new Container(context);
    // A fourth child follows the third, so one that came back at the end instead of its old place
    // would be noticed. The group is not on the stage, hence not measurable where it is.
    const [, , third] = [addRect(group), addRect(group), addRect(group), addRect(group)];
    expect(DisplayableUtils.getDimensionsForced(context, third)).toEqual(new Rectangle(0, 0, 10, 20));
    expect(group.getChildIndex(third)).toBe(2);
    expect(group.getElem().children[2]).toBe(third.getElem());
  });

  it('of a new kind can offer its attributes as properties', () => {
    class Ellipse extends Displayable {
      /**
       * With declare these are types only. Real fields would be created on each instance as
       * undefined and hide the methods that defineProps puts on the class.
       */
      declare getRadius: () => number;
      declare setRadius: (radius: number) => this;
    }
    Displayable.defineProps(Ellipse, { rx: { name: 'radius', defaultValue: 0 } });
    const ellipse = new Ellipse(context, 'ellipse').setRadius(5);
    expect([ellipse.getRadius(), ellipse.getElem().getAttribute('rx')]).toEqual([5, '5']);
    expect(ellipse.setRadius(0).getElem().hasAttribute('rx')).toBe(false);
  });

  it('takes numbers in a style for pixels, also where browsers want the unit', () => {
    // The original is kept so that the replacement can pass on the other calls. It drops a bare 5
    // for rx silently, as a browser does with a value it does not accept.
    const { setProperty } = CSSStyleDeclaration.prototype;
    vi.spyOn(CSSStyleDeclaration.prototype, 'setProperty').mockImplementation(function (this, name, value) {
      if (name !== 'rx' || value !== '5') setProperty.call(this, name, value);
    });
    const rect = addRect(stage).setStyle({ rx: 5, opacity: 0.5 });
    // The opacity stays without a unit, so pixels may only be added where the bare number was
    // refused.
    expect(rect.getStyle()).toBe('rx: 5px; opacity: 0.5;');
  });

  it('is described by a text or by a function, and its states', () => {
    // Within this test the name hides the describe of the test library. The function gets its
    // argument from the third parameter, which is itself a function.
    const describe = ({ name }: { name: string }) => `The ${name}`;
    expect(Displayable.generateAriaLabel(describe, ['selected', 'hidden'], () => ({ name: 'press' }))).toBe(
      'The press, selected, hidden',
    );
    expect(Displayable.generateAriaLabel('Press')).toBe('Press');
  });
});

describe('a container', () => {
  it('draws its children in their order', () => {
    const [first, second, third] = [addRect(), addRect(), addRect()];
    // Adding a child again moves it to the end, which gives second, third, first. Putting third at
    // 0 and second at 99, which is taken as the end, leaves third, first, second.
    stage.addChild(first);
    stage.addChildAt(third, 0);
    stage.addChildAt(second, 99);
    const order = [third, first, second];
    expect(order.map((child) => stage.getChildIndex(child))).toEqual([0, 1, 2]);
    expect([...stage.getElem().children]).toEqual(order.map((child) => child.getElem()));
    expect(stage.getChildAfter(third)).toBe(first);
    expect(stage.getChildAfter(second)).toBeUndefined();
  });

  it('gives up a child that another one takes', () => {
    const group = new Container(context);
    const rect = addRect();
    group.addChild(rect);
    expect(stage.getNumChildren()).toBe(0);
    expect(rect.getParent()).toBe(group);
    // The stage is no longer the parent, so this must not tear the rectangle out of the group.
    stage.removeChild(rect);
    expect(rect.getParent()).toBe(group);
    group.removeChildren();
    expect(rect.getParent()).toBeNull();
    expect(group.getElem().childElementCount).toBe(0);
  });

  it('stands in a group with its children when it is a shape itself', () => {
    const shape = addRect();
    shape.setTranslate(5, 5);
    shape.setAlpha(0.5);
    // Taken before the shape has children, to be compared once they are gone.
    const markup = stage.getElem().innerHTML;
    const child = addRect(shape);
    const group = stage.getElem().firstElementChild as SVGElement;
    // SVG draws no children inside a rect element, so a group takes the place of the shape and
    // holds both side by side.
    expect(group.localName).toBe('g');
    expect([...group.children]).toEqual([shape.getElem(), child.getElem()]);
    // What comes later holds for both too.
    shape.setTranslateX(40);
    // Both start at the same origin, so they stay together only if the group carries the
    // translation. Left on the element of the shape, it would not move the child.
    expect(child.getElem().getBoundingClientRect().x).toBe(shape.getElem().getBoundingClientRect().x);
    shape.setTranslateX(5);
    shape.removeChild(child);
    expect(stage.getElem().innerHTML).toBe(markup);
  });

  it('hears of events on its children, and on itself after they are gone', () => {
    const shape = addRect();
    const targets: unknown[] = [];
    // The listener has to follow the outer element: to the group, where clicks on the child bubble
    // up, and back to the shape once the child has left. The target it sees is the displayable,
    // not the element.
    shape.addEvtListener('click', ({ target }: { type: string; target: unknown }) => targets.push(target));
    const child = addRect(shape);
    child.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true }));
    shape.removeChild(child);
    shape.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true }));
    expect(targets).toEqual([child, shape]);
  });

  describe('where the page measures nothing', () => {
    beforeEach(() => Agent.setEnvironmentTest(true));
    // The switch belongs to Agent and not to a context, so it would stay on for the tests that
    // follow.
    afterEach(() => Agent.setEnvironmentTest(false));

    it('takes the box around all that is inside, unless a child keeps its own out of it', () => {
      class Folded extends Container {
        includeChildSubtree(): boolean {
          return false;
        }
      }
      const group = new Container(context);
      const folded = new Folded(context);
      group.addChild(addRect());
      group.addChild(folded);
      addRect(folded).setTranslate(50, 0);
      addRect(group).setTranslate(-10, -10);
      // The right edge ends at 12 because of this box. Were the child at 50 counted, it would
      // reach 60. With the other rectangle starting at -10, -10 the whole runs to 12, 20, hence 22
      // by 30.
      folded.getDimensions = () => new Rectangle(0, 0, 12, 12);
      expect(group.getDimensions()).toEqual(new Rectangle(-10, -10, 22, 30));
    });
  });
});

describe('listeners', () => {
  it('are called as often as they were added, also when others leave meanwhile', () => {
    const shape = addRect();
    const heard: string[] = [];
    const say = (text: string) => () => heard.push(text);
    const [twice, last] = [say('twice'), say('last')];
    // Takes itself out while the click is still being handed round; the ones after it must be
    // called all the same.
    const once = () => {
      heard.push('once');
      shape.removeEvtListener('click', once);
    };
    shape.addEvtListener('click', twice);
    shape.addEvtListener('click', once);
    shape.addEvtListener('click', twice);
    shape.addEvtListener('click', last);
    shape.addEvtListener('click', say('capture'), true);
    const click = () => shape.getElem().dispatchEvent(new MouseEvent('click'));
    click();
    // The capturing listener comes first although it was added last. The splice also empties the
    // list for the second click.
    expect(heard.splice(0)).toEqual(['capture', 'twice', 'once', 'twice', 'last']);
    // One removal takes away one of the two additions. The next line asks for a capturing listener
    // that was never added, and so removes nothing.
    shape.removeEvtListener('click', twice);
    shape.removeEvtListener('click', twice, true);
    click();
    expect(heard).toEqual(['capture', 'twice', 'last']);
  });

  it('of keys go on when those of another type have left', () => {
    const shape = addRect();
    const heard: string[] = [];
    const hear = ({ type }: { type: string }) => heard.push(type);
    shape.addEvtListener('keydown', hear);
    shape.addEvtListener('blur', hear);
    shape.removeEvtListener('blur', hear);
    // Keys are sent to the container of the drawing, not to the element of the shape, and have to
    // find their way to its listeners from there.
    const press = () => context.getContainer().dispatchEvent(new KeyboardEvent('keydown'));
    press();
    shape.removeEvtListener('keydown', hear);
    press();
    expect(heard).toEqual(['keydown']);
  });

  it('hear of interrupted touches as of ended ones', () => {
    const shape = addRect();
    const heard: string[] = [];
    const hear = ({ type }: { type: string }) => heard.push(type);
    // A listener for touchend also hears this event, under the type touchend, and removing it must
    // end both.
    const cancel = () => shape.getElem().dispatchEvent(new TouchEvent('touchcancel'));
    shape.addEvtListener('touchend', hear);
    cancel();
    shape.removeEvtListener('touchend', hear);
    cancel();
    expect(heard).toEqual(['touchend']);
  });
});
