import { type Context, CSSStyle, type IconStyle, TextUtils, ToolkitUtils } from 'zqs/zqlumo-toolkit';
import type { DiagramOptions } from './diagram-options';

/** By its width it shows whether a font has come. */
const SAMPLE_TEXT = '0123456789';

/** What all nodes and links of a diagram have in common. They are drawn anew when that changes. */
export class DiagramLook {
  /** Whether what was drawn would look the same now. */
  isKept = false;
  #description = '';
  /** By style classes. */
  readonly #icons = new Map<string, IconStyle>();

  constructor(private readonly context: Context) {}

  takeOptions(options: Partial<DiagramOptions>, areNodesDraggable: boolean): void {
    const { styleDefaults, selectionMode, _resources, nodeContent, linkContent } = options;
    const renderers = [nodeContent, linkContent].map((content) => Boolean(content?.renderer));
    const textWidths = [styleDefaults?.nodeDefaults, styleDefaults?.linkDefaults].map((defaults) =>
      TextUtils.getTextStringWidth(this.context, SAMPLE_TEXT, new CSSStyle(defaults?.labelStyle)),
    );
    const parts = [styleDefaults, selectionMode, _resources, renderers, areNodesDraggable, textWidths];
    const description = JSON.stringify(parts);
    if (description !== this.#description) this.forget();
    this.#description = description;
  }

  /** Has all nodes and links drawn anew the next time, also where their data are the same. */
  forget(): void {
    this.isKept = false;
    this.#icons.clear();
  }

  /** As `ToolkitUtils` reads it, which would have the page laid out each time. */
  getIconStyle(classNames: string): IconStyle {
    const style = this.#icons.get(classNames) ?? ToolkitUtils.getIconStyle(this.context, classNames);
    this.#icons.set(classNames, style);
    return style;
  }
}
