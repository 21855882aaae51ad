/** A visualization that draws when its turn comes. */
interface QueuedDrawing {
  /** Changes on the page what would spoil the look. */
  _prepareLook(): void;
  /** Looks up what the drawing needs to know of the page. */
  _lookAtPage(): void;
  _renderQueued(): void;
}

const waiting = new Set<QueuedDrawing>();

/** First all look at the page and then all draw, since a look after each drawing would lay out the page every time. */
function drawAll(): void {
  const drawings = [...waiting];
  waiting.clear();
  for (const drawing of drawings) drawing._prepareLook();
  for (const drawing of drawings) drawing._lookAtPage();
  for (const drawing of drawings) drawing._renderQueued();
}

/** Lets a visualization draw together with others that have changed. @param whenDue resolves when it is time */
export function enqueueDrawing(drawing: QueuedDrawing, whenDue: Promise<void>): void {
  if (waiting.size === 0) whenDue.then(drawAll);
  waiting.add(drawing);
}
