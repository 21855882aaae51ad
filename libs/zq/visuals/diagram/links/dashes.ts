import { CSSStyle } from 'zqs/zqlumo-toolkit';
import type { LinkPoints } from '../layout/layout-records';

/** For the link itself, and for what is drawn under it, which overhangs each dash by a pixel on both sides. */
const DASHES = new Map([
  ['dash', ['6,4', '8,2']],
  ['dot', ['2,3', '4,1']],
  ['dashDot', ['8,3,2,3', '10,1,4,1']],
]);

function split(dashArray: string): string[] {
  return dashArray.split(/[\s,]+/).filter(Boolean);
}

/** The dashes of links, and the ways to write their paths. */
export const LumoDiagramLinkUtils = {
  /** @param style "solid", "dash", "dot" or "dashDot" */
  GetStrokeDash(style: unknown, isUnderlay = false): string | null {
    return DASHES.get(String(style))?.[isUnderlay ? 1 : 0] ?? null;
  },

  /** An odd number of lengths goes round twice, as browsers read it. */
  processStrokeDashArray<T extends string | null | undefined>(dashArray: T): T | string {
    if (!dashArray) return dashArray;
    const lengths = split(dashArray);
    return (lengths.length % 2 === 0 ? lengths : [...lengths, ...lengths]).join(',');
  },

  /** @param dashArray with an even number of lengths */
  getCustomUnderlay(dashArray?: string | null): string | null {
    if (!dashArray) return null;
    const lengths = split(dashArray).map((length) => CSSStyle.toNumber(length));
    return lengths.map((length, i) => (i % 2 === 0 ? length + 2 : Math.max(length - 2, 0))).join(', ');
  },

  /** @param points x0, y0, x1, y1 and so on */
  ConvertToPath(points?: readonly number[] | null): (number | string)[] {
    const commands: (number | string)[] = [];
    for (let i = 0; points && i + 1 < points.length; i += 2) {
      commands.push(i === 0 ? 'M' : 'L', points[i], points[i + 1]);
    }
    return commands;
  },

  /** Whether these are path commands already. */
  IsPath(points?: LinkPoints | null): boolean {
    return typeof points?.[0] === 'string';
  },
};
