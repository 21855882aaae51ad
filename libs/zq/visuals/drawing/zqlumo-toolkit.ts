/**
 * The drawing toolkit: a scene of shapes, texts and containers in an SVG document, which follows its user's hands and
 * can be animated. Every visualization is drawn with it.
 */

// Animation
export { Animator } from './animation/animator';
export { BaseAnimation } from './animation/base-animation';
export { BlackBoxAnimationHandler } from './animation/black-box-animation';
export {
  AnimFadeIn,
  AnimFadeOut,
  AnimMoveBy,
  AnimMoveTo,
  AnimScaleFadeIn,
  AnimScaleTo,
  CustomAnimation,
} from './animation/canned-animations';
export {
  CombinedAnimMoveBy,
  LumoCombinedAnimFade,
  LumoCombinedAnimScaleFade,
} from './animation/combined-animations';
export { ParallelPlayable, SequentialPlayable } from './animation/composite-playables';
export { type AnimatedItem, DataAnimationHandler } from './animation/data-animation';
export { Easing, type EasingFunction } from './animation/easing';
export { LumoInterpolator } from './animation/interpolator';
export { Playable } from './animation/playable';
export { AnimPopIn } from './animation/pop-in';
export { LumoScheduler } from './animation/scheduler';
export { LumoTimer as Timer } from './animation/timer';
// Components
export { BaseComponent, type ComponentCallback } from './component/base-component';
export { BaseComponentCache } from './component/component-cache';
export { BaseComponentDefaults, type DefaultsBySkin } from './component/component-defaults';
// Controls inside drawings
export { Button } from './controls/button';
export type { ButtonCallback, ButtonEvent } from './controls/control-button';
export { IconButton } from './controls/icon-button';
export { SimpleScrollableContainer } from './controls/scrollable-container';
export { type ScrollbarOptions, SimpleScrollbar } from './controls/scrollbar';
export { TransientButton } from './controls/transient-button';
// Events of the page. Our own files import the long names, since the browser's events have the short ones.
export {
  BaseEvent,
  DomEventFactory,
  LumoFocusEvent,
  LumoKeyboardEvent,
  LumoKeyboardEvent as KeyboardEvent,
  LumoMouseEvent,
  LumoMouseEvent as MouseEvent,
  LumoTouch as Touch,
  LumoTouchEvent,
  LumoTouchEvent as TouchEvent,
} from './events/event-wrappers';
// Geometry and layout
export { LumoCurvePathUtils } from './geometry/curves';
export { LumoMath as Math } from './geometry/lumo-math';
export { Matrix } from './geometry/matrix';
export { PathUtils } from './geometry/path-utils';
export { Point } from './geometry/point';
export { PolygonUtils } from './geometry/polygons';
export { Dimension, Rectangle } from './geometry/rectangle';
// The user's hands
export { Automation } from './input/automation';
export { CategoryRolloverHandler } from './input/category-rollover';
export type {
  CategoryHighlightEvent,
  ComponentEvent,
  MarqueeEvent,
  PanZoomEvent,
  SelectionEvent,
  SimpleScrollbarEvent,
} from './input/component-events';
export { ComponentEventType, EventFactory } from './input/component-events';
export { type DragSourceOptions, type DropTargetOptions, hasMembers } from './input/dnd-options';
export { DragAndDropUtils, DragSource } from './input/drag-source';
export type { InputEvent } from './input/event-info';
export { EventManager } from './input/event-manager';
export { KeyboardHandler } from './input/keyboard-handler';
export type {
  LogicalObject,
  LumoCategorical,
  LumoDraggable,
  LumoKeyboardNavigable,
  LumoSelectable,
  LumoTooltipSource,
} from './input/logical-object';
export { MarqueeHandler } from './input/marquee-handler';
export { PanZoomHandler } from './input/pan-zoom-handler';
export { RingKeeper } from './input/ring-keeper';
export { RingedObject } from './input/ringed-object';
export { SelectionHandler } from './input/selection-handler';
export { CustomDatatipPeer, SimpleObjPeer } from './input/simple-peers';
export { TextObjPeer } from './input/text-peer';
export { ComponentTouchEvent } from './input/touch/component-touch-event';
export { TouchManager } from './input/touch/touch-manager';
export { TouchResponse } from './input/touch/touch-response';
export { type FoundPlace, findFreePlace } from './layout/free-place';
export { LayoutUtils } from './layout/layout-utils';
export { PixelMap } from './layout/pixel-map';
// Options and the page
export { ArrayUtils } from './options/array-utils';
export { JsonUtils, type NoCloneMap } from './options/option-merge';
export { Agent } from './page/agent';
export { AriaUtils, ResourceUtils } from './page/aria-text';
export { ImageLoader, type LoadedImage } from './page/image-loader';
export type { IconStyle } from './page/image-urls';
export { ToolkitUtils } from './page/toolkit-utils';
// Paint and styles
export { ClipPath } from './paint/clip-path';
export { Fill } from './paint/fill';
export { GradientFill, LinearGradientFill, LumoSvgGradientUtils } from './paint/gradient-fill';
export type { Mask } from './paint/mask';
export { LumoSvgPatternFillUtils, PatternFill } from './paint/pattern-fill';
export { LumoSvgFilterUtils, Shadow } from './paint/shadow';
export { SolidFill } from './paint/solid-fill';
export { type DashProps, Stroke } from './paint/stroke';
export { SvgShapeUtils } from './paint/svg-shape-utils';
// The scene
export { Container } from './scene/container';
export { Displayable, type PropertyDetails, type ShortDesc } from './scene/displayable';
export { HtmlKeyboardListenerUtils } from './scene/key-routing';
export type { EventCallback, FiredEvent } from './scene/listener-list';
export { DisplayableUtils } from './scene/measuring';
export { Obj } from './scene/obj';
export { LumoContext as Context, type ReadingDirection } from './scene/rendering-context';
export { LumoStage } from './scene/stage';
export { SvgDocumentUtils } from './scene/svg-document-utils';
// Shapes
export { Circle } from './shapes/circle';
export { KeyboardFocusEffect } from './shapes/focus-ring';
export { LumoImage as Image } from './shapes/image';
export { ImageMarker } from './shapes/image-marker';
export { Line } from './shapes/line';
export { Path } from './shapes/path';
export { Polygon, Polyline } from './shapes/polygon';
export { Rect, type StrokeAlignment } from './shapes/rect';
export { SelectionEffectUtils } from './shapes/selection-effect-utils';
export { Shape } from './shapes/shape';
export { SimpleMarker } from './shapes/simple-marker';
export { Use } from './shapes/use';
export { Cache } from './style/cache';
export { ColorUtils } from './style/colors';
export { GradientParser, LumoColorParser } from './style/css-gradient';
export { CSSStyle, type StyleSource } from './style/css-style';
// Texts
export { BackgroundMultilineText } from './text/background-multiline-text';
export { BackgroundOutputText } from './text/background-output-text';
export { MultilineText } from './text/multiline-text';
export { type HorizontalAlignment, OutputText } from './text/output-text';
export { TextUtils, type VerticalAlignment } from './text/text-utils';
// Tips and popups
export { LumoCustomTooltip, LumoCustomTooltipItem } from './tooltips/action-popup';
export { LumoHtmlRichTooltipManager } from './tooltips/action-popup-host';
export { LumoCustomTooltipManager } from './tooltips/action-popup-manager';
export { HtmlTooltipManager, type TipDataContext, type TipRenderer } from './tooltips/html-tooltip';
export type { TipContent } from './tooltips/tip-content';
export { type TipRow, TipRows } from './tooltips/tip-rows';
