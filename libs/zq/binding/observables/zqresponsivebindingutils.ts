import ko, { type Observable, type PureComputed } from 'knockout';
import { getScreenRange, type ScreenRange, watchScreenRange } from 'zqs/zqresponsiveutils';

let screenRange: Observable<ScreenRange> | undefined;

/** By media query. Like the screen range they follow the window as long as the page lives. */
const matches = new Map<string, Observable<boolean>>();

function followScreenRange(): Observable<ScreenRange> {
  const range = ko.observable(getScreenRange());
  watchScreenRange(range);
  return range;
}

function followMediaQuery(query: string): Observable<boolean> {
  const list = matchMedia(query);
  const isMatching = ko.observable(list.matches);
  list.addEventListener('change', () => isMatching(list.matches));
  matches.set(query, isMatching);
  return isMatching;
}

/** Observables that follow the size of the window, for views that differ with it. */
export class ResponsiveBindingUtils {
  static createScreenRangeObservable(): PureComputed<ScreenRange> {
    screenRange ??= followScreenRange();
    return ko.pureComputed(screenRange);
  }

  /** Tells whether a media query, such as "(orientation: portrait)", matches. */
  static createMediaQueryObservable(query: string): PureComputed<boolean> {
    return ko.pureComputed(matches.get(query) ?? followMediaQuery(query));
  }
}
