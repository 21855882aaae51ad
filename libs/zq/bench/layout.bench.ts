/** Placing many cards and tiles, beside a loop that sets the same places. */
import { expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import { MasonryLayoutCommon } from '../layout/masonry/masonry-layout-common';
import { CardPlacer } from '../layout/waterfall/card-placer';
import { measureRatio } from './measure';

const COUNT = 500;

/**
 * The classes alternate between the endings 1x1 and 2x1, and the text grows from one word to five
 * and starts over, so the elements are not all alike. The parent stays in the page, in normal
 * flow.
 */
function makeElements(className: string): { parent: HTMLElement; elements: HTMLElement[] } {
  const parent = document.createElement('div');
  parent.style.cssText = 'position: relative; width: 1000px';
  const elements = Array.from({ length: COUNT }, (_, i) => {
    const element = document.createElement('div');
    element.className = `${className}${(i % 2) + 1}x1`;
    element.style.cssText = 'width: 150px; height: 150px';
    element.textContent = 'Text '.repeat(1 + (i % 5));
    return element;
  });
  parent.append(...elements);
  document.body.append(parent);
  return { parent, elements };
}

const PROPERTIES = ['top', 'inset-inline-start', 'width', 'height'];

/** The least that anybody has to do: give each element a place that is known, and let the browser take notice. */
function makePlainWork(elements: HTMLElement[], plain: HTMLElement[], place: () => void): () => void {
  // Lets the real placing run twice and notes the inline styles after each. Two rounds are enough
  // because the work passed in alternates between two states, and an even number leaves its
  // counter on the same side.
  const rounds = [0, 1].map(() => {
    place();
    // A property that was not set reads as an empty string, and writing that back later removes
    // it, so the copy is true in that case too.
    return elements.map(({ style }) => PROPERTIES.map((property) => style.getPropertyValue(property)));
  });
  let round = 0;
  return () => {
    // Takes the two sets of places in turn, so that elements really move from run to run.
    const places = rounds[round++ % 2];
    for (const [i, { style }] of plain.entries()) {
      for (const [p, property] of PROPERTIES.entries()) style.setProperty(property, places[i][p]);
    }
    // Reading the offset forces the layout within the measured time, just as the real placing
    // does.
    void plain[0].offsetTop;
  };
}

it('places cards', async () => {
  const { parent, elements } = makeElements('zq-waterfalllayout-item card-');
  const plain = makeElements('zq-waterfalllayout-item card-').elements;
  const skeletons = document.createElement('div');
  parent.before(skeletons);
  const placer = new CardPlacer(
    parent,
    skeletons,
    () => document.documentElement,
    () => {},
  );
  let round = 0;
  // Even rounds place all 500 cards and odd ones leave out the first.
  const place = () => {
    // One card more or less before all others moves them all.
    placer.setCards(elements.slice(round++ % 2), false, false);
    void elements[0].offsetTop;
  };
  // The argument is worked out before the measurement starts, so the two rounds that record the
  // places are not counted.
  expect(await measureRatio('500 cards', place, makePlainWork(elements, plain, place))).toBeLessThan(8);
  placer.release();
});

it('places tiles', async () => {
  const { parent, elements } = makeElements('zq-masonrylayout-tile zq-masonrylayout-tile-');
  const plain = makeElements('zq-masonrylayout-tile zq-masonrylayout-tile-').elements;
  const layout = new MasonryLayoutCommon(parent);
  let round = 0;
  const place = () => {
    // Alternates as with the cards: all tiles, then all but the first, which gives the others new
    // places to go to.
    layout.layOut(elements.slice(round++ % 2), false);
    void elements[0].offsetTop;
  };
  expect(await measureRatio('500 tiles', place, makePlainWork(elements, plain, place))).toBeLessThan(8);
  layout.destroy();
});
