import { registerLegacyNamespaceProp } from '../base/zqcore-base';

/** Screen sizes from the smallest to the largest; each but the first begins at its width in pixels. */
export const SCREEN_RANGE = { SM: 'sm', MD: 'md', LG: 'lg', XL: 'xl' } as const;
export type ScreenRange = (typeof SCREEN_RANGE)[keyof typeof SCREEN_RANGE];

const FIRST_WIDTHS: [ScreenRange, number][] = [
  [SCREEN_RANGE.XL, 1440],
  [SCREEN_RANGE.LG, 1024],
  [SCREEN_RANGE.MD, 600],
];

export function getScreenRange(): ScreenRange {
  return (
    FIRST_WIDTHS.find(([, width]) => matchMedia(`(min-width: ${width}px)`).matches)?.[0] ?? SCREEN_RANGE.SM
  );
}

/** Calls the listener when the window moves into another range, until the function given back is called. */
export function watchScreenRange(listener: (range: ScreenRange) => void): () => void {
  const notify = () => listener(getScreenRange());
  const queries = FIRST_WIDTHS.map(([, width]) => matchMedia(`(min-width: ${width}px)`));
  for (const query of queries) query.addEventListener('change', notify);
  return () => {
    for (const query of queries) query.removeEventListener('change', notify);
  };
}

registerLegacyNamespaceProp('ResponsiveUtils', { SCREEN_RANGE, getScreenRange, watchScreenRange });
