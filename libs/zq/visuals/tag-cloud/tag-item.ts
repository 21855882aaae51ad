import {
  type AnimatedItem,
  AnimFadeIn,
  AnimFadeOut,
  AnimMoveTo,
  AnimScaleTo,
  BackgroundOutputText,
  ColorUtils,
  type Container,
  CSSStyle,
  type DataAnimationHandler,
  Point,
} from 'zqs/zqlumo-toolkit';
import type { TagCloud } from './tag-cloud';
import { getTagId, type TagItem } from './tag-options';

/** What a state of the tag sets itself, so that a style on the text would only get in its way. */
const OWN_PROPERTIES = ['color', 'fill', 'font-size'];

const TEXT_COLOR = 'textColor';

/** Of the texts around the drawing. The browser computes all styles for it, so it is read once for all tags. */
function readTextColor(cloud: TagCloud): string {
  const cache = cloud.getCache();
  const known = cache.getFromCache(TEXT_COLOR) as string | undefined;
  const color = known ?? (getComputedStyle(cloud.getCtx().getContainer()).color || '#000000');
  cache.putToCache(TEXT_COLOR, color);
  return color;
}

/** The text of a tag. On a ground in its own colour it shows whether it is hovered or selected. */
export class LumoTagCloudItem extends BackgroundOutputText implements AnimatedItem {
  /** How much of a tag's colour is in the ground while the pointer is there. */
  static readonly HOVER_OPACITY = 0.3;
  static readonly HOVER_SELECTED_OPACITY = 0.6;

  static readonly ANIM_DELETE_PRIORITY = 0;
  static readonly ANIM_UPDATE_PRIORITY = 1;
  static readonly ANIM_INSERT_PRIORITY = 2;

  _normalStyle!: CSSStyle;
  _hoverStyle!: CSSStyle;
  _selectedStyle!: CSSStyle;
  _hoverSelectedStyle!: CSSStyle;
  _isSelected = false;
  _isShowingHoverEffect = false;

  constructor(
    readonly _tagCloud: TagCloud,
    private readonly item: TagItem,
    style: CSSStyle,
    private readonly fontSize: number,
  ) {
    super(_tagCloud.getCtx(), item.label, 0, 0, null, getTagId(item));
    this.alignCenter();
    this.alignAuto();
    this._createFeedbackStyles(style);
    this.setCSSStyle(this._normalStyle);
    const ownStyle = new CSSStyle(item.svgStyle);
    for (const name of OWN_PROPERTIES) ownStyle.setStyle(name, null);
    ownStyle.applyStylesToElement(this.TextInstance.getElem());
    if (item.svgClassName) this.TextInstance.setClassName(item.svgClassName);
  }

  /** The colour mixed with white. @param share how much of it is left, from 0 to 1 */
  static _lightenColor(color: string, share: number): string {
    const lighten = (channel: number) => Math.floor((1 - share) * 255 + share * channel);
    const [red, green, blue] = [
      ColorUtils.getRed(color),
      ColorUtils.getGreen(color),
      ColorUtils.getBlue(color),
    ];
    return ColorUtils.makeRGB(lighten(red), lighten(green), lighten(blue));
  }

  getItem(): TagItem {
    return this.item;
  }

  _createFeedbackStyles(style: CSSStyle): void {
    this._normalStyle = style.clone().setStyle(CSSStyle.BACKGROUND_COLOR, null);
    const ownColor = style.getStyle(CSSStyle.COLOR);
    const color = ownColor ?? readTextColor(this._tagCloud);
    // The page has light texts where it is dark. White would look like them, which is the ground of selected tags.
    const isOnDark = !ownColor && ColorUtils.getContrastingTextColor(color) === '#000000';
    const fade = (share: number) =>
      isOnDark ? ColorUtils.getDarker(color, 1 - share) : LumoTagCloudItem._lightenColor(color, share);
    this._hoverStyle = this.#withGround(fade(LumoTagCloudItem.HOVER_OPACITY));
    this._selectedStyle = this.#withGround(color);
    this._hoverSelectedStyle = this.#withGround(fade(LumoTagCloudItem.HOVER_SELECTED_OPACITY));
  }

  setSelected(isSelected: boolean): void {
    if (isSelected === this._isSelected) return;
    this._isSelected = isSelected;
    const selectedStyle = this._isShowingHoverEffect ? this._hoverSelectedStyle : this._selectedStyle;
    this.setCSSStyle(isSelected ? selectedStyle : this._normalStyle);
  }

  showHoverEffect(): void {
    this._isShowingHoverEffect = true;
    this.setCSSStyle(this._isSelected ? this._hoverSelectedStyle : this._hoverStyle);
  }

  hideHoverEffect(): void {
    this._isShowingHoverEffect = false;
    this.setCSSStyle(this._isSelected ? this._selectedStyle : this._normalStyle);
  }

  // Animations

  animateInsert(handler: DataAnimationHandler): void {
    const fadeIn = new AnimFadeIn(this.context, this, this.#getDuration());
    handler.add(fadeIn, LumoTagCloudItem.ANIM_INSERT_PRIORITY);
  }

  /** Moves and grows from where the tag was. */
  animateUpdate(handler: DataAnimationHandler, old: LumoTagCloudItem): void {
    const [place, duration] = [new Point(this.getTranslateX(), this.getTranslateY()), this.#getDuration()];
    const scale = old.fontSize / this.fontSize;
    this.setTranslate(old.getTranslateX(), old.getTranslateY());
    this.setScale(scale, scale);
    const { ANIM_UPDATE_PRIORITY: phase } = LumoTagCloudItem;
    handler.add(new AnimMoveTo(this.context, this, place, duration), phase);
    handler.add(new AnimScaleTo(this.context, this, new Point(1, 1), duration), phase);
  }

  animateDelete(handler: DataAnimationHandler, deleteContainer: Container): void {
    deleteContainer.addChild(this);
    const fadeOut = new AnimFadeOut(this.context, this, this.#getDuration());
    handler.add(fadeOut, LumoTagCloudItem.ANIM_DELETE_PRIORITY);
  }

  #getDuration(): number {
    return this._tagCloud.GetAnimationDuration() / 1000;
  }

  #withGround(ground: string): CSSStyle {
    return this._normalStyle
      .clone()
      .setStyle(CSSStyle.BACKGROUND_COLOR, ground)
      .setStyle(CSSStyle.BORDER_RADIUS, '3px')
      .setStyle(CSSStyle.COLOR, ColorUtils.getContrastingTextColor(ground));
  }
}
