/*
 * Supplies the option values a chart falls back on, turns layout gaps into pixels, and names the
 * option values that must not be copied. Constructing LumoChartDefaults calls makeDefaults, which
 * gathers the axis and style sections from their own builders, and hands the result to the base
 * class under a skin name. The two static gap methods use no instance: layout code such as
 * renderTitles passes them a gap from the chart's options, and they scale it by a ratio that the
 * chart gives.
 */
import { ColorAttributeGroupHandler } from 'zqs/zqattributegrouphandler';
import { BaseComponentDefaults, type Context, CSSStyle, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import type { ChartAxisOptions, ChartOptions, ChartStyleDefaults, ValueKind } from './options';

/**
 * Colours only the outer edge of a selection. The title, subtitle and footnote styles below don't
 * take it up, so changing it leaves them as they are.
 */
const TEXT_COLOR = '#14212b';
const SURFACE_COLOR = '#ffffff';
const LINE_COLOR = '#c3ccd4';
const STRONG_LINE_COLOR = '#5c6872';

/**
 * Decides which entries of valueFormats keep their converter uncopied. The type doesn't force the
 * list to be complete: a kind that is added to ValueKind but not here still compiles, and its
 * converter gets no entry in the map.
 */
const VALUE_KINDS: readonly ValueKind[] = [
  'series',
  'group',
  'label',
  'value',
  'targetValue',
  'x',
  'y',
  'y2',
  'z',
  'low',
  'high',
  'open',
  'close',
  'volume',
  'q1',
  'q2',
  'q3',
];

/** The marks that fill series in turn, where they aren't told apart by their colours. */
const PATTERNS = [
  'smallDiagonalLeft',
  'smallChecker',
  'smallDiagonalRight',
  'smallTriangle',
  'smallCrosshatch',
  'smallDiamond',
  'largeDiagonalLeft',
  'largeChecker',
  'largeDiagonalRight',
  'largeTriangle',
  'largeCrosshatch',
  'largeDiamond',
];

/**
 * Builds new nested objects on each call, so that a change to the ticks or labels of one axis
 * can't show up on the other two.
 */
function makeAxis(): ChartAxisOptions {
  return {
    rendered: 'on',
    position: 'auto',
    baselineScaling: 'auto',
    scale: 'linear',
    tickLabel: { rendered: 'on', rotation: 'auto' },
    axisLine: { rendered: 'auto', lineColor: STRONG_LINE_COLOR, lineWidth: 1, lineStyle: 'solid' },
    majorTick: { rendered: 'auto', lineColor: LINE_COLOR, lineWidth: 1, lineStyle: 'solid' },
    minorTick: { rendered: 'auto', lineColor: LINE_COLOR, lineWidth: 1, lineStyle: 'dotted' },
  };
}

/**
 * Has no barGapRatio, and that matters: getBarGapRatio works the ratio out only when it finds
 * none. One stack over 4 groups in view on a chart that isn't polar gives 0.37 + 0.26 / 4 = 0.435,
 * and a number set here would replace that.
 */
function makeStyleDefaults(): ChartStyleDefaults {
  return {
    // Read when a chart needs them first, since the theme has them.
    get colors() {
      // Each read makes a new array, so a caller that changes its copy affects no other read.
      return [...new ColorAttributeGroupHandler().getValueRamp()];
    },
    shapes: ['circle', 'square', 'triangleUp', 'diamond', 'triangleDown', 'plus', 'star'],
    patterns: PATTERNS,
    seriesEffect: 'color',
    borderColor: 'auto',
    borderWidth: 'auto',
    markerShape: 'auto',
    markerSize: 10,
    markerDisplayed: 'auto',
    lineStyle: 'solid',
    lineType: 'auto',
    dataItemGaps: 'auto',
    threeDEffect: 'off',
    selectionEffect: 'highlight',
    selectedInnerColor: SURFACE_COLOR,
    selectedOuterColor: TEXT_COLOR,
    animationDuration: 750,
    hoverBehaviorDelay: 200,
    dataLabelPosition: 'none',
    _dataLabelStyle: new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12),
    groupSeparators: { rendered: 'on', color: LINE_COLOR },
    dataCursor: {
      lineWidth: 2,
      lineColor: STRONG_LINE_COLOR,
      lineStyle: 'solid',
      markerSize: 8,
      markerDisplayed: 'on',
    },
    boxPlot: {
      medianSvgStyle: { strokeWidth: 3 },
      whiskerSvgStyle: { strokeWidth: 2 },
      whiskerEndSvgStyle: { strokeWidth: 2 },
      whiskerEndLength: '50%',
    },
    stockRisingColor: '#00745a',
    stockFallingColor: '#b3261e',
    funnelBackgroundColor: '#e8ecf0',
    sliceLabelType: 'percent',
    pieFeelerColor: STRONG_LINE_COLOR,
    pieInnerRadius: 0,
    otherColor: '#4d5a64',
    _groundColor: SURFACE_COLOR,
    _scrollbarHeight: 3,
  };
}

/**
 * renderTitles reads title.text and the layout gaps without checking that the sections exist, so
 * they have to stay even where they hold little. A title without text is not drawn and takes no
 * room.
 */
function makeDefaults(): ChartOptions {
  const font = BaseComponentDefaults.FONT_FAMILY_BREVIN;
  return {
    type: 'bar',
    timeAxisType: 'auto',
    orientation: 'vertical',
    polar: 'off',
    polarGridShape: 'circle',
    stack: 'off',
    splitDualY: 'off',
    splitterPosition: 0.5,
    selectionMode: 'none',
    hideAndShowBehavior: 'none',
    highlightMatch: 'all',
    hoverBehavior: 'none',
    drilling: 'off',
    multiSeriesDrilling: 'off',
    otherThreshold: 0,
    sorting: 'off',
    dragMode: 'user',
    zoomAndScroll: 'off',
    zoomDirection: 'auto',
    initialZooming: 'none',
    dataCursor: 'auto',
    dataCursorBehavior: 'auto',
    animationOnDisplay: 'none',
    animationOnDataChange: 'none',
    stackLabel: 'off',
    title: { style: new CSSStyle(`${font} font-size: 18px; font-weight: 600;`) },
    subtitle: { style: new CSSStyle(font) },
    footnote: { style: new CSSStyle(font) },
    plotArea: { rendered: 'on' },
    pieCenter: {},
    legend: { rendered: 'auto', position: 'auto' },
    layout: {
      outerGapWidth: 10,
      outerGapHeight: 8,
      titleSubtitleGapHeight: 2,
      titlePlotAreaGap: 14,
      footnoteGap: 10,
      legendGapWidth: 18,
      legendGapHeight: 12,
      tickLabelGapWidth: 8,
      tickLabelGapHeight: 6,
      verticalAxisGap: 6,
    },
    overview: { rendered: 'off' },
    xAxis: makeAxis(),
    yAxis: makeAxis(),
    y2Axis: makeAxis(),
    styleDefaults: makeStyleDefaults(),
    dnd: { drag: {}, drop: {} },
    touchResponse: 'auto',
    _statusMessageStyle: new CSSStyle(font),
  };
}

/** How a chart looks and behaves where the application says nothing. */
export class LumoChartDefaults extends BaseComponentDefaults<ChartOptions> {
  constructor(context?: Context | null) {
    // The spread copies the top level only. It would run a getter found there, but colors lies
    // deeper, in styleDefaults, and is not read by it.
    super({ [CSSStyle.SKIN_BREVIN]: { ...makeDefaults() } }, context);
  }

  /** What a gap leaves of its size on a small chart. In pixels. */
  static getGapWidth(chart: Chart, gap: number): number {
    return Math.ceil(gap * chart.getGapWidthRatio());
  }

  static getGapHeight(chart: Chart, gap: number): number {
    // Rounds up, so a gap above 0 keeps at least one pixel while the ratio is above 0: a gap of 14
    // at a ratio of 0.6 is 8.4 and becomes 9, and a gap of 0 stays 0.
    return Math.ceil(gap * chart.getGapHeightRatio());
  }

  /** Rows, providers and converters are the application's own, and would lose what they can do when copied. */
  override getNoCloneObject(): NoCloneMap {
    const makeAxisMap = () => ({ tickLabel: { converter: true } }) as const;
    // The map follows the nesting of the options, with true at the value to be kept. An entry
    // works by its path, so an option that moves or is renamed has to be changed here too.
    return {
      data: true,
      series: { items: { _itemData: true } },
      valueFormats: Object.fromEntries(VALUE_KINDS.map((kind) => [kind, { converter: true }])),
      pieCenter: { converter: true },
      xAxis: makeAxisMap(),
      yAxis: makeAxisMap(),
      y2Axis: makeAxisMap(),
    };
  }

  override getAnimationDuration({ styleDefaults }: ChartOptions): unknown {
    // Passed on as it stands, without parsing or a check of its range, hence the unknown in the
    // signature.
    return styleDefaults.animationDuration;
  }
}
