import { type CategoryHighlightEvent, CategoryRolloverHandler } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';

/** Waits as long as for all visualizations. The diagram then highlights itself, since links belong to their nodes. */
export class LumoDiagramCategoryRolloverHandler extends CategoryRolloverHandler {
  constructor(private readonly diagram: Diagram) {
    super(diagram.processEvent, diagram);
  }

  override GetRolloverCallback(event: CategoryHighlightEvent): () => void {
    return () => {
      this.SetHighlightMode(true);
      this.diagram.processEvent(event, this.diagram);
    };
  }

  override GetRolloutCallback(event: CategoryHighlightEvent): () => void {
    return () => {
      this.SetHighlightModeTimeout();
      this.diagram.processEvent(event, this.diagram);
    };
  }
}
