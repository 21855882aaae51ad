import { type Context, type IconStyle, ToolkitUtils } from 'zqs/zqlumo-toolkit';
import type { DiagramOptions } from './diagram-options';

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
    const parts = [styleDefaults, selectionMode, _resources, renderers, areNodesDraggable];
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
