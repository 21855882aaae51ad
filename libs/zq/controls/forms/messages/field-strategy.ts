import { MessagingStrategy } from 'zqs/zqcomponentcore';
import type { EditableValueWidget } from '../field/editable-value';

/** Shows something of what a field has to tell. It follows the field's options whenever it is reactivated. */
export class FieldStrategy extends MessagingStrategy {
  override GetComponent(): EditableValueWidget {
    return super.GetComponent() as EditableValueWidget;
  }

  GetRoot(): HTMLElement {
    return this.GetComponent()._getRootElement();
  }
}
