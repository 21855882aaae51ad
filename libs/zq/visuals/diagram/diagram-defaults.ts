/*
 * Supplies the options that a diagram falls back on. The constructor builds them as one object and
 * hands it to the base class under the key of a skin, while the two overrides say which options
 * are not to be copied and where the animation time stands. Among these values, the empty list of
 * hidden categories lets the scene builder skip its tests for hiding, and "lazy" has it make
 * promoted links.
 */
import { BaseComponentDefaults, type Context, CSSStyle, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { DiagramOptions } from './diagram-options';

/** How a diagram looks and behaves where neither the application nor the theme says anything. */
export class LumoDiagramDefaults extends BaseComponentDefaults<DiagramOptions> {
  constructor(context: Context) {
    // Made into a new CSSStyle for each of the three uses below, so nodes, links and the status
    // message don't share one style object.
    const textStyle = BaseComponentDefaults.FONT_FAMILY_BREVIN_13;
    // The entry promotedLink names just what differs from linkDefaults, such as a width of 2
    // instead of 1.
    const defaults = {
      animationOnDataChange: 'none',
      dnd: {},
      emptyText: null,
      hiddenCategories: [],
      highlightedCategories: [],
      highlightMatch: 'all',
      hoverBehavior: 'none',
      maxZoom: 1,
      minZoom: 0,
      nodeHighlightMode: 'node',
      overview: {
        rendered: 'off',
        width: 160,
        height: 100,
        halign: 'end',
        valign: 'bottom',
        fitArea: 'content',
      },
      panning: 'auto',
      promotedLinkBehavior: 'lazy',
      selectionMode: 'none',
      touchResponse: 'auto',
      zooming: 'auto',
      _statusMessageStyle: new CSSStyle(textStyle),
      styleDefaults: {
        animationDuration: 250,
        hoverBehaviorDelay: 200,
        nodeDefaults: {
          icon: { width: 24, height: 24, color: '#0a6aa1' },
          labelStyle: new CSSStyle(textStyle),
          showDisclosure: 'on',
          hoverInnerColor: '#ffffff',
          hoverOuterColor: '#5c6872',
          selectionColor: '#0a506b',
          _containerStyle: new CSSStyle(
            'background-color: #e8ecf0; border-color: #c3ccd4; border-width: 1px; border-radius: 8px; ' +
              'padding-top: 32px; padding-right: 16px; padding-bottom: 16px; padding-left: 16px;',
          ),
        },
        linkDefaults: {
          color: '#5c6872',
          width: 1,
          endConnectorType: 'none',
          startConnectorType: 'none',
          hoverColor: '#c3ccd4',
          selectionColor: '#7fb2d0',
          labelStyle: new CSSStyle(textStyle),
          _hitDetectionOffset: 10,
          _style: {},
        },
        promotedLink: { width: 2, style: 'dot', svgStyle: { strokeDasharray: '2 3' } },
        _highlightAlpha: 0.25,
        _overviewStyles: {
          overview: { backgroundColor: '#e8ecf0', padding: 12 },
          viewport: { backgroundColor: '#ffffff', borderColor: '#0a506b' },
          overviewContent: { padding: 8 },
          node: { shape: 'inherit', svgClassName: '', svgStyle: null },
        },
      },
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /** The records can be many, and belong to the application. */
  override getNoCloneObject(): NoCloneMap {
    // The entries of the base class are spread first, so these three win where names clash.
    return { ...super.getNoCloneObject(), data: true, nodes: true, links: true };
  }

  /**
   * Hands the value on unparsed: the number 250 by default, but it may also be a string with a
   * time.
   */
  override getAnimationDuration({ styleDefaults }: DiagramOptions): unknown {
    return styleDefaults.animationDuration;
  }
}
