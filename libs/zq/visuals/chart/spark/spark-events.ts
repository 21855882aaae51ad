import { EventManager, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { SparkChart } from './spark-chart';

/** Shows the tip of the whole to the keyboard too. */
export class LumoSparkChartEventManager extends EventManager {
  constructor(private readonly _sparkChart: SparkChart) {
    super(_sparkChart.getCtx(), _sparkChart.dispatchEvent, _sparkChart, _sparkChart);
  }

  /** The key is never taken: there is nothing inside to go to. */
  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    if (this.getKeyboardHandler() && event.keyCode === LumoKeyboardEvent.TAB) {
      const { x, y } = this.getCtx().getStageAbsolutePosition();
      this.ProcessObjectTooltip(event, x, y, this._sparkChart.__getLogicalObj());
    }
    return false;
  }

  override OnBlur(event: Parameters<EventManager['OnBlur']>[0]): void {
    super.OnBlur(event);
    this.hideTooltip();
  }
}
