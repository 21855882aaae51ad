/*
 * Builds one tree of fallback options and hands it, filed under a skin key, to the toolkit's base
 * class together with the context. Local helpers put the fonts and cell backgrounds together
 * first, so entries that look alike share their CSS text but not their style object. The animation
 * duration is read back from the options passed in, not from this tree.
 */
import { BaseComponentDefaults, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { NBoxOptions } from './n-box-options';

/** How an n-box looks and behaves where neither the application nor the theme says anything. */
export class LumoNBoxDefaults extends BaseComponentDefaults<NBoxOptions> {
  constructor(context: Context) {
    const [text, strong] = ['', 'font-weight: 600;'].map(
      (weight) => `${BaseComponentDefaults.FONT_FAMILY_BREVIN_13} ${weight}`,
    );
    const small = BaseComponentDefaults.FONT_FAMILY_BREVIN_12;
    // Makes a new style on each call, so normal and minimized cells have equal colours but
    // separate objects.
    const makeCell = (color: string) =>
      new CSSStyle(`background-color: ${color}; border-style: solid; border-width: 0;`);
    // With otherThreshold at 0 no group is folded, since groupNodes multiplies it by the number of
    // nodes and leaves groups alone up to a limit of 1. At 0.1 and 50 nodes the limit is 5, and
    // groups of 4 or fewer are folded.
    const defaults = {
      animationOnDataChange: 'none',
      animationOnDisplay: 'none',
      cellContent: 'auto',
      groupBehavior: 'none',
      hiddenCategories: [],
      highlightedCategories: [],
      highlightMatch: 'all',
      hoverBehavior: 'none',
      otherColor: '#6d7982',
      otherThreshold: 0,
      selectionMode: 'none',
      touchResponse: 'auto',
      _gridGap: 6,
      _statusMessageStyle: new CSSStyle(text),
      styleDefaults: {
        animationDuration: 500,
        hoverBehaviorDelay: 200,
        columnLabelStyle: new CSSStyle(small),
        rowLabelStyle: new CSSStyle(small),
        columnsTitleStyle: new CSSStyle(strong),
        rowsTitleStyle: new CSSStyle(strong),
        cellDefaults: {
          labelHalign: 'start',
          labelStyle: new CSSStyle(strong),
          countLabelStyle: new CSSStyle(small),
          bodyCountLabelStyle: new CSSStyle(strong),
          dropTargetStyle: new CSSStyle('background-color: rgba(10, 80, 107, 0.15);'),
          _style: makeCell('#e8ecf0'),
          _minimizedStyle: makeCell('#e8ecf0'),
          _maximizedStyle: makeCell('#dde6ee'),
          _labelMinimizedStyle: new CSSStyle(small),
        },
        nodeDefaults: {
          color: '#ffffff',
          // Nodes without an indicator have their own colour there.
          indicatorColor: 'rgba(255,255,255,0)',
          labelStyle: new CSSStyle(text),
          secondaryLabelStyle: new CSSStyle(small),
          iconDefaults: { shape: 'human' },
          indicatorIconDefaults: { shape: 'circle' },
          borderRadius: 4,
          borderColor: '#5c6872',
          hoverColor: '#ffffff',
          selectionColor: '#5c6872',
        },
        _drawerStyle: new CSSStyle('background-color: #ffffff; border-style: solid; border-color: #c3ccd4;'),
        _drawerLabelStyle: new CSSStyle(strong),
      },
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /**
   * Needs options that have styleDefaults; without them the read throws.
   */
  override getAnimationDuration({ styleDefaults }: NBoxOptions): unknown {
    return styleDefaults.animationDuration;
  }
}
