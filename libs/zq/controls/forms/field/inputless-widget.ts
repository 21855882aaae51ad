import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { LabelledByUtils } from 'zqs/zqlabelledbyutils';
import { EditableValueWidget } from './editable-value';

/** A field without an input. What takes the focus in its place goes by the name of the field. */
export class InputlessWidget extends EditableValueWidget {
  override _AfterCreate(): void {
    super._AfterCreate();
    if (!this._IsCustomElement()) this._nameContent();
  }

  override _labelledByUpdated(labelledBy?: string | null): void {
    super._labelledByUpdated(labelledBy);
    this._nameContent(labelledBy);
  }

  /** The page calls the field otherwise, in another language perhaps. */
  override __handleWatchedAttribute(): void {
    this._nameContent();
  }

  override GetFocusElement(): HTMLElement {
    return this._GetContentElement()[0];
  }

  _nameContent(labelledBy = this.options.labelledBy): void {
    const [label] = this._GetLabelElement() ?? [];
    if (label) label.id ||= ElementUtils.getUniqueId();
    const labelIds = label?.id ?? LabelledByUtils.getLabelElementIds(labelledBy);
    const content = this._GetContentElement();
    content.attr('aria-labelledby', labelIds || null);
    const name = this.element.attr('aria-label');
    if (name) content.attr('aria-label', name);
  }
}
