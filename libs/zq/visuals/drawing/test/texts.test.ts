/*
 * Checks lines and blocks of text: what they show, where they stand, which colour they get and how
 * they are broken into lines. Single lines are compared with the box and computed style of their
 * elements. Blocks mostly go through fitText, which wraps them to a width and height, cuts them
 * where room runs out, and answers whether something could be shown. Where a text has a ground,
 * the ground must follow it when it is moved or wrapped.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { CSSStyle } from '../style/css-style';
import { BackgroundMultilineText } from '../text/background-multiline-text';
import { BackgroundOutputText } from '../text/background-output-text';
import { markBrackets } from '../text/bracket-marks';
import { MultilineText } from '../text/multiline-text';
import { OutputText } from '../text/output-text';
import { fitText } from '../text/text-fitting';
import { makeContext } from './make-context';

let context: LumoContext;
let stage: Container;

beforeEach(() => {
  context = makeContext();
  stage = context.getStage();
});

describe('a line of text', () => {
  it('shows what it was given without blanks around it', () => {
    const text = new OutputText(context, '  12 pieces ');
    expect(text.getTextString()).toBe('12 pieces');
    expect(text.setTextString(null).getElem().textContent).toBe('');
    expect(text.setTextString(0).getTextString()).toBe('0');
  });

  it.each(['ltr', 'rtl'] as const)('stands where it is aligned, reading %s', (direction) => {
    context.setReadingDirection(direction);
    for (const alignment of ['left', 'center', 'right'] as const) {
      // The browser draws a run of blanks or a tab as one blank, so the computed box must do the
      // same. In rtl a text starts at its right end, and yet "left" and "right" must keep their
      // meaning.
      const text = new OutputText(context, 'Halle   3,\tPresse', 100, 50);
      text.setHorizAlignment(alignment);
      stage.addChild(text);
      const { x, width } = (text.getElem() as SVGTextElement).getBBox();
      expect(text.getDimensions().x, alignment).toBeCloseTo(x, 0);
      expect(text.getDimensions().w, alignment).toBeCloseTo(width, 0);
    }
  });

  it.each([
    { alignment: 'top', above: 0 },
    { alignment: 'middle', above: 0.5 },
    { alignment: 'central', above: 0.4 },
    { alignment: 'bottom', above: 1 },
  ] as const)('has $above of its height above its y at the $alignment', ({ alignment, above }) => {
    const text = new OutputText(context, 'Halle 3', 0, 50);
    text.setVertAlignment(alignment);
    const { y, h } = text.getDimensions();
    expect(y).toBeCloseTo(50 - above * h);
  });

  // Here "<" and ">" are the marks for the two directions. Only letters against that of the drawing need them.
  it.each([
    { direction: 'rtl', text: 'Pressure (bar)', marked: 'Pressure >(bar)>' },
    { direction: 'rtl', text: '(bar) Pressure', marked: '<(bar)< Pressure' },
    { direction: 'rtl', text: 'ماء (bar) 4, Hall [2]', marked: 'ماء <(bar)< 4, Hall >[2]>' },
    { direction: 'rtl', text: 'ماء (4)', marked: 'ماء (4)' },
    { direction: 'ltr', text: 'Pressure (bar)', marked: 'Pressure (bar)' },
    { direction: 'ltr', text: 'ماء (ماء)', marked: 'ماء <(ماء)<' },
  ])('keeps its brackets together in Safari, reading $direction: $text', ({ direction, text, marked }) => {
    // In these cases a marked bracket takes the direction of the letters before it, or that of the
    // drawing where none come before. So in rtl "(bar)" gets left-to-right marks after "Pressure",
    // but right-to-left ones at the start. The marks are invisible and are swapped for the two
    // signs to be compared.
    const drawn = markBrackets(text, direction === 'rtl');
    expect(drawn.replaceAll('\u200e', '>').replaceAll('\u200f', '<')).toBe(marked);
  });

  it('has the colour that was set last', () => {
    const text = new OutputText(context, 'x');
    stage.addChild(text);
    context.getContainer().style.color = 'rgb(1, 2, 3)';
    const getFill = () => getComputedStyle(text.getElem()).fill;
    expect(getFill()).toBe('rgb(1, 2, 3)');
    text.setCSSStyle(new CSSStyle('color: red'));
    expect(getFill()).toBe('rgb(255, 0, 0)');
    text.setCSSStyle(null);
    expect(getFill()).toBe('rgb(1, 2, 3)');
    text.setSolidFill('blue');
    // This style has no colour, so it must not wipe out the blue fill.
    text.setCSSStyle(new CSSStyle('font-size: 12px'));
    expect(getFill()).toBe('rgb(0, 0, 255)');
  });

  it('on a coloured ground can be read', () => {
    const style = new CSSStyle('background-color: #000000; border-radius: 4px');
    const text = new BackgroundOutputText(context, 'Halle 3', 10, 10, style);
    stage.addChild(text);
    // The readable text colour is written into the style object that was passed in, so whoever
    // keeps that object sees it too.
    expect(style.getStyle('color')).toBe('#FFFFFF');
    text.setX(50);
    const { x, w } = text.getDimensions();
    const ground = text.getChildAt(0)?.getElem();
    expect(ground?.getAttribute('x')).toBe(String(x));
    expect(Number(ground?.getAttribute('width'))).toBeCloseTo(w);
    expect(ground?.getAttribute('rx')).toBe('4px');
    // A transparent ground gives nothing to contrast with, so no text colour is chosen.
    text.setCSSStyle(new CSSStyle('background-color: transparent'));
    expect(text.getCSSStyle()?.getStyle('color')).toBeNull();
  });
});

describe('the border around a text', () => {
  it.each([
    ['', 1],
    ['border-width: 0', 0],
    ['border-width: 3px', 3],
    ['border-left-width: 2px', 2],
  ])('with the style "%s" has a width of %d', (style, width) => {
    const text = new BackgroundOutputText(context, 'x', 0, 0, new CSSStyle(`border-color: red; ${style}`));
    // The stroke lies half outside the box at top and bottom, so a border of 3 adds 1.5 twice. A
    // colour alone means a width of 1, and a width given for the left side counts for the height
    // as well.
    expect(text.GetElemDimensionsWithStroke().h - text.getDimensions().h).toBe(width);
  });
});

describe('a block of text', () => {
  const long = 'The press brake stands still because the light curtain was interrupted';
  const getLines = (text: MultilineText) => text._getTextLines().map((line) => line.getTextString());

  it('takes as many lines as it needs, and keeps their ends free of blanks', () => {
    const text = new MultilineText(context, long);
    expect(fitText(text, 120, Number.POSITIVE_INFINITY, stage)).toBe(true);
    // Joining with one blank gives the source back only if no word is lost and no line keeps a
    // blank at its ends.
    expect(getLines(text).join(' ')).toBe(long);
    expect(text.getLineCount()).toBeGreaterThan(3);
    expect(text.isTruncated()).toBe(false);
    expect(text.getDimensions().w).toBeLessThanOrEqual(120);
    expect(fitText(text, 1000, Number.POSITIVE_INFINITY, stage)).toBe(true);
    expect(getLines(text)).toEqual([long]);
  });

  it('has a ground that fits what is left of it', () => {
    const text = new BackgroundMultilineText(context, long, 10, 10, new CSSStyle('background-color: red'));
    stage.addChild(text);
    text.wrapText(100, 20);
    expect(text.isTruncated()).toBe(true);
    expect(text.getChildAt(0)?.getElem().getBoundingClientRect().width).toBeLessThanOrEqual(100);
  });

  it.each([
    { name: 'lines', limit: (text: MultilineText) => text.setMaxLines(2), height: Number.POSITIVE_INFINITY },
    { name: 'height', limit: () => {}, height: 40 },
  ])('is cut where there is no room for more $name', ({ limit, height }) => {
    const text = new MultilineText(context, long);
    limit(text);
    expect(fitText(text, 120, height, stage)).toBe(true);
    expect(text.getLineCount()).toBe(2);
    expect(getLines(text)[1]).toMatch(/…$/);
    expect(text.isTruncated()).toBe(true);
    expect(text.getUntruncatedTextString()).toBe(long);
    // Cutting kept the whole source, but a new text must start without the state of the old one.
    text.setTextString('Short');
    expect([getLines(text), text.isTruncated()]).toEqual([['Short'], false]);
  });

  it('leaves its container when nothing of it can be shown', () => {
    const text = new MultilineText(context, long);
    stage.addChild(text);
    expect(fitText(text, 1, 100, stage)).toBe(false);
    expect(text.getParent()).toBeNull();
  });

  it('breaks a word that is too long for a line, and texts without blanks', () => {
    const text = new MultilineText(context, 'Donaudampfschifffahrt 生産ラインが停止しています');
    fitText(text, 70, Number.POSITIVE_INFINITY, stage);
    expect(text.getLineCount()).toBeGreaterThan(3);
    expect(text.getDimensions().w).toBeLessThanOrEqual(70);
    expect(text.isTruncated()).toBe(false);
  });

  it('keeps the lines that it was given where it is told to', () => {
    const text = new MultilineText(context, 'Hall  3\n\nPress\tbrake', 0, 0, null, true);
    // Blanks within a line are merged and the empty line is dropped, while getTextString gives the
    // source unchanged.
    expect(getLines(text)).toEqual(['Hall 3', 'Press brake']);
    expect(text.getTextString()).toBe('Hall  3\n\nPress\tbrake');
    // Just one line fits into a height of 30. It gets the ellipsis although it is short enough
    // itself, because the line after it is missing.
    expect(fitText(text, 1000, 30, stage)).toBe(true);
    expect([getLines(text), text.isTruncated()]).toEqual([['Hall 3…'], true]);
  });

  it.each([
    { alignment: 'top', lines: [0, 1, 2] },
    { alignment: 'middle', lines: [-1, 0, 1] },
    { alignment: 'central', lines: [-1, 0, 1] },
    { alignment: 'bottom', lines: [-2, -1, 0] },
  ] as const)('puts its lines around its y at the $alignment', ({ alignment, lines }) => {
    const text = new MultilineText(context, 'a\nb\nc', 0, 0, null, true);
    text.setVertAlignment(alignment);
    text.setY(100);
    // Neighbouring lines are one line height apart. At the bottom the last one stands at 100 and
    // the first two line heights above it; in the middle the second one is at 100.
    expect(text._getTextLines().map((line) => line.getY())).toEqual(
      lines.map((place) => 100 + place * text.getLineHeight()),
    );
  });
});
