/*
 * Draws shapes into contexts and looks at the definitions that their fills, masks, clip paths,
 * effects and copies leave there, and at the attributes that point to them. A definition appears
 * with its first user, is shared while others use it and goes with the last one. The later cases
 * look at where a clip path is put and at how fills and strokes are written and compared. Cases
 * that draw make their own context, so the definitions counted are theirs alone.
 */
import { describe, expect, it } from 'vitest';
import { Matrix } from '../geometry/matrix';
import { Rectangle } from '../geometry/rectangle';
import { ClipPath } from '../paint/clip-path';
import { LinearGradientFill } from '../paint/gradient-fill';
import type { Mask } from '../paint/mask';
import { PatternFill } from '../paint/pattern-fill';
import { Shadow } from '../paint/shadow';
import { SolidFill } from '../paint/solid-fill';
import { Stroke } from '../paint/stroke';
import { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { Circle } from '../shapes/circle';
import { Rect } from '../shapes/rect';
import { Use } from '../shapes/use';
import { makeContext } from './make-context';

function addRect(context: LumoContext): Rect {
  const rect = new Rect(context, 0, 0, 10, 10);
  context.getStage().addChild(rect);
  return rect;
}

const getDefs = (context: LumoContext) => [...context.getDefs().children];

/**
 * Each call makes a new mask and a new gradient, so three shapes masked under one id hold three
 * different objects, which still count as one definition below.
 */
function makeMask(id: string): Mask {
  const gradient = new LinearGradientFill(0, ['white', 'black']);
  return { getId: () => id, getGradient: () => gradient, getBounds: () => new Rectangle(0, 0, 10, 10) };
}

describe('what drawings refer to', () => {
  it('is gone when all that was drawn has been destroyed, however often', () => {
    const context = makeContext();
    const fill = new LinearGradientFill(90, ['red', 'blue']);
    for (let round = 0; round < 10; round++) {
      const scene = new Container(context);
      context.getStage().addChild(scene);
      for (let i = 0; i < 3; i++) {
        const rect = new Rect(context, 0, 0, 10, 10);
        scene.addChild(rect);
        // The first shape gets a pattern and the other two share one gradient object, which
        // outlives the ten rounds and so has to come back in each.
        rect.setFill(i === 0 ? new PatternFill('smallChecker', 'red') : fill);
        rect.setTranslate(5, 5);
        rect.setMask(makeMask('mask'));
        rect.setClipPath(new ClipPath('clip'));
        rect.addDrawEffect(new Shadow(1, 1, 1, 'black'));
        rect.setSelected(true);
      }
      const star = new Circle(context, 0, 0, 5);
      scene.addChild(new Use(context, 0, 0, star));
      scene.addChild(new Use(context, 9, 0, star));
      // A gradient and a pattern, a mask, a clip path, three shadows and the circle.
      expect(getDefs(context)).toHaveLength(8);
      scene.removeFromParent();
      scene.destroy();
      // The second destroy must change nothing: a use given back twice could take a definition
      // from someone who still needs it.
      scene.destroy();
    }
    expect(getDefs(context)).toEqual([]);
  });

  it('is shared by all that use it, and comes back under the same id', () => {
    const context = makeContext();
    const fill = new PatternFill('smallChecker', 'red');
    const [first, second] = [addRect(context), addRect(context)];
    first.setFill(fill);
    second.setFill(fill);
    // Setting the same fill again is still one use. Otherwise the single change to a solid fill
    // below would leave the element behind.
    second.setFill(fill);
    const [element] = getDefs(context);
    first.setFill(null);
    expect(getDefs(context)).toEqual([element]);
    second.setSolidFill('red');
    expect(getDefs(context)).toEqual([]);
    first.setFill(fill);
    expect(getDefs(context)).toEqual([element]);
    expect(first.getElem().getAttribute('fill')).toBe(`url("#${element.id}")`);
  });

  it('belongs to each drawing alone', () => {
    const contexts = [makeContext(), makeContext()];
    const fill = new LinearGradientFill(0, ['red', 'blue']);
    const [first, second] = contexts.map(addRect);
    first.setFill(fill);
    second.setFill(fill);
    first.destroy();
    expect(contexts.map((context) => getDefs(context).length)).toEqual([0, 1]);
    // Takes the id out of the url in the fill attribute, to prove that the definition left in the
    // second drawing is the one its shape refers to.
    expect(getDefs(contexts[1])[0].id).toBe(/#(.*)"/.exec(second.getElem().getAttribute('fill') ?? '')?.[1]);
  });

  it('can be named as people name things', () => {
    const context = makeContext();
    const rect = addRect(context);
    rect.setClipPath(new ClipPath('Hall "3") x'));
    expect(getComputedStyle(rect.getElem()).clipPath).toBe('url("#Hall \\"3\\") x")');
  });
});

describe('a clip path', () => {
  it('stands still around what is moved inside it', () => {
    const context = makeContext();
    const rect = addRect(context);
    rect.setId('p');
    rect.setTranslate(30, 0);
    rect.setClipPath(new ClipPath('plot'));
    // The clip path sits on a group put around the shape, while the shift by 30 stays on the shape
    // inside. On one element the shift would move the clip region too. The group goes with the
    // shape, which leaves the stage empty.
    const group = rect.getElem().parentElement as Element;
    expect([group.id, group.getAttribute('clip-path')]).toEqual(['p_outer', 'url("#plot")']);
    expect(rect.getElem().getAttribute('transform')).toBe('matrix(1,0,0,1,30,0)');
    rect.removeFromParent();
    expect(context.getStage().getElem().childElementCount).toBe(0);
  });

  it('shows the regions of the first one of its id until nothing uses that', () => {
    const context = makeContext();
    const [first, second] = [addRect(context), addRect(context)];
    const makeClip = (r: number) => {
      const clip = new ClipPath('plot');
      clip.addCircle(0, 0, r);
      return clip;
    };
    first.setClipPath(makeClip(5));
    // This clip has the same id, so its radius of 6 is ignored while the first is in use. Once
    // both shapes have let go, the id is free and 7 takes effect.
    second.setClipPath(makeClip(6));
    expect(context.getDefs().querySelector('circle')?.getAttribute('r')).toBe('5');
    first.setClipPath(null);
    second.setClipPath(null);
    first.setClipPath(makeClip(7));
    expect(context.getDefs().querySelector('circle')?.getAttribute('r')).toBe('7');
  });
});

describe('fills and strokes', () => {
  it.each([
    { type: 'dashed', width: 2.2, dashArray: '6' },
    { type: 'dashed', width: 4, dashArray: '8' },
    { type: 'dotted', width: 0.5, dashArray: '2' },
    { type: 'solid', width: 3, dashArray: undefined },
  ])('draw a $type line of $width pixels', ({ type, width, dashArray }) => {
    expect(Stroke.getDefaultDashProps(type, width)?.dashArray).toBe(dashArray);
  });

  it('are written without what SVG takes anyway', () => {
    const rect = addRect(makeContext());
    rect.setSolidFill('red', 0.4);
    rect.setStroke(new Stroke('blue', 1, 1, true, { dashArray: 3 }));
    expect(rect.getElem().getAttribute('fill-opacity')).toBe('0.4');
    // Going back to plain paint must take away the opacity and the dashes written before, not
    // merely write nothing new.
    rect.setSolidFill('red');
    rect.setSolidStroke('blue');
    expect(rect.getElem().outerHTML).toBe('<rect fill="red" width="10" height="10" stroke="blue"></rect>');
  });

  it('stay as they are where data lack a colour', () => {
    const rect = addRect(makeContext());
    rect.setSolidFill(undefined as unknown as string);
    expect(rect.getElem().getAttribute('fill')).toBe('none');
  });

  it('compare by what they paint', () => {
    const gradient = (angle: number) => new LinearGradientFill(angle, ['a', 'b', 'c', 'd']);
    expect(gradient(0).getStops()).toEqual([0, 1 / 3, 2 / 3, 1]);
    expect(gradient(0).equals(gradient(0))).toBe(true);
    expect(gradient(0).equals(gradient(90))).toBe(false);
    // Solid colours are compared as text, case included, whereas a pattern without a second colour
    // equals one that names #FFFFFF.
    expect(new SolidFill('#FFF').equals(new SolidFill('#fff'))).toBe(false);
    expect(
      new PatternFill('largeChecker', 'red').equals(new PatternFill('largeChecker', 'red', '#FFFFFF')),
    ).toBe(true);
  });

  it('turn the tiles of a pattern', () => {
    const context = makeContext();
    // Matrix takes its second and third numbers in the opposite order to matrix() in SVG, so 0, 1,
    // -1, 0 is written as 0, -1, 1, 0.
    addRect(context).setFill(new PatternFill('largeDiamond', 'red', null, new Matrix(0, 1, -1, 0, 5, 7)));
    expect(getDefs(context)[0].getAttribute('patternTransform')).toBe('matrix(0,-1,1,0,5,7)');
  });
});
