import { autoScroll } from './auto-scroller';
import { type DataMode, type DropEffect, EmulatedDataTransfer } from './data-transfer';
import { DragImage } from './drag-image';
import { type DragEventName, dispatchDragEvent, type InputProperties } from './event-dispatcher';
import { isTextField, updateTextField } from './text-field';

const DATA_MODES: Partial<Record<DragEventName, DataMode>> = { dragstart: 'readwrite', drop: 'readonly' };

const CURSORS: Record<DropEffect, string> = {
  none: 'not-allowed',
  copy: 'copy',
  link: 'alias',
  move: 'default',
};

type StyledElement = Element & ElementCSSInlineStyle;

interface Drag {
  source: Element;
  dataTransfer: EmulatedDataTransfer;
  image: DragImage;
  savedBodyCursor: string;
  /** What was under the pointer at the last step, with the cursor that it has of its own. */
  over: StyledElement | null;
  savedCursor: string;
  /** Where that was found, in client coordinates; absent when the page has scrolled since. */
  hitPoint?: { x: number; y: number };
  /** What a drop would do now, and in the end what it did. */
  operation: DropEffect;
}

/** Runs a drag as the page's own drag and drop does: which events go where, and what a drop may do. */
export class DragController {
  #drag?: Drag;

  /** Gives false when a listener prevents the drag. */
  start(source: Element, input: InputProperties): boolean {
    const dataTransfer = new EmulatedDataTransfer();
    const isAllowed = this._fireEvent('dragstart', source, input, dataTransfer);
    if (isAllowed) this._dragStarted(source, input, dataTransfer);
    return isAllowed;
  }

  /** Ends the drag without a drop. */
  cancel(input: InputProperties): void {
    this._endDrag(input, true);
  }

  _dragStarted(source: Element, input: InputProperties, dataTransfer: EmulatedDataTransfer): void {
    const { left, top } = source.getBoundingClientRect();
    const { clientX, clientY } = input;
    const ownImage = { element: source, offsetX: clientX - left, offsetY: clientY - top };
    const image = new DragImage(dataTransfer.image ?? ownImage);
    image.moveTo(clientX, clientY);
    this.#drag = {
      source,
      dataTransfer,
      image,
      savedBodyCursor: document.body.style.cursor,
      over: null,
      savedCursor: '',
      operation: 'none',
    };
  }

  /** One step of the drag, also when the pointer rests. Gives false when a listener has cancelled the drag. */
  _drag(input: InputProperties): boolean {
    const drag = this.#drag;
    if (!drag) return true;
    const { source, dataTransfer, image } = drag;
    const { clientX, clientY } = input;
    if (!this._fireEvent('drag', source, input, dataTransfer)) {
      this.cancel(input);
      return false;
    }

    this.#hover(drag, input);
    this._updateCursor(drag);
    image.moveTo(clientX, clientY);
    drag.hitPoint = autoScroll(drag.over, clientX, clientY) ? undefined : { x: clientX, y: clientY };
    return true;
  }

  /** Drops the data, unless the drag was cancelled or nothing under the pointer takes it. */
  _endDrag(input: InputProperties, isCancelled: boolean): void {
    const drag = this.#drag;
    if (!drag) return;
    const { source, dataTransfer, image, savedBodyCursor } = drag;
    // The page may have moved under the pointer since the last step.
    if (!isCancelled && this.#findElement(drag, input) !== drag.over) this.#hover(drag, input);
    const { over } = drag;
    restoreCursor(drag);
    // Without a drop nothing has happened: a source that gives its item away on "move" must keep it.
    if (isCancelled || !over) drag.operation = 'none';
    if (over && drag.operation === 'none') this._fireEvent('dragleave', over, input, dataTransfer);
    else if (over) this.#drop(drag, over, input);
    this._fireEvent('dragend', source, input, dataTransfer);

    image.remove();
    document.body.style.cursor = savedBodyCursor;
    this.#drag = undefined;
  }

  /** Gives false when a listener cancelled the event. */
  _fireEvent(
    name: DragEventName,
    target: Element,
    input: InputProperties,
    dataTransfer: EmulatedDataTransfer,
    relatedTarget: Element | null = null,
  ): boolean {
    dataTransfer.mode = DATA_MODES[name] ?? 'protected';
    if (name !== 'dragstart') {
      dataTransfer.dropEffect = this._determineDropEffect(name, dataTransfer.effectAllowed);
    }
    return dispatchDragEvent(name, target, input, dataTransfer, relatedTarget);
  }

  /** What the event says about a drop before listeners change it. */
  _determineDropEffect(name: DragEventName, allowed: DataTransfer['effectAllowed']): DropEffect {
    if (name === 'drop' || name === 'dragend') return this.#drag?.operation ?? 'none';
    if (name === 'drag' || name === 'dragleave') return 'none';
    if (allowed === 'none' || allowed === 'move') return allowed;
    return allowed.startsWith('link') ? 'link' : 'copy';
  }

  /** A listener that cancels "dragover" takes the data, with the effect that it has set. */
  _updateCurrentDragOp(drag: Drag, input: InputProperties): void {
    const { over, dataTransfer } = drag;
    if (over && !this._fireEvent('dragover', over, input, dataTransfer)) {
      const { dropEffect } = dataTransfer;
      drag.operation = dataTransfer.allows(dropEffect) ? dropEffect : 'none';
    } else {
      drag.operation = isTextField(over) ? 'copy' : 'none';
    }
  }

  _updateCursor({ over, operation }: Drag): void {
    const cursor = CURSORS[operation];
    for (const element of [document.body, over]) {
      if (element && element.style.cursor !== cursor) element.style.cursor = cursor;
    }
  }

  /** The element under the pointer. At the same point it is the same, or the drag would flicker. */
  #findElement({ hitPoint, over }: Drag, { clientX, clientY }: InputProperties): StyledElement | null {
    if (over?.isConnected && hitPoint?.x === clientX && hitPoint.y === clientY) return over;
    return document.elementFromPoint(clientX, clientY) as StyledElement | null;
  }

  /** Tells the element under the pointer of the drag, and the one before of its leaving. */
  #hover(drag: Drag, input: InputProperties): void {
    const { over: left, dataTransfer } = drag;
    const over = this.#findElement(drag, input);
    if (over !== left) {
      if (over) this._fireEvent('dragenter', over, input, dataTransfer, left);
      restoreCursor(drag);
      if (left) this._fireEvent('dragleave', left, input, dataTransfer, over);
      drag.over = over;
      drag.savedCursor = over?.style.cursor ?? '';
    }
    this._updateCurrentDragOp(drag, input);
  }

  #drop(drag: Drag, over: Element, input: InputProperties): void {
    const { dataTransfer } = drag;
    if (!this._fireEvent('drop', over, input, dataTransfer)) drag.operation = dataTransfer.dropEffect;
    else if (isTextField(over)) updateTextField(over, dataTransfer.getData('text'));
    else drag.operation = 'none';
  }
}

function restoreCursor({ over, savedCursor }: Drag): void {
  if (over) over.style.cursor = savedCursor;
}
