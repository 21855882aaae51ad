import $ from 'zqs/zqjquery';
import 'zqs/zqpopup';
import type { PopupWidget, PopupWidgetOptions } from 'zqs/zqpopup';

type PopupPlugin = (options: Partial<PopupWidgetOptions> | 'instance') => PopupWidget;

/** Makes a popup of an element that isn't a custom one. */
export function makePopup(root: HTMLElement, options: Partial<PopupWidgetOptions>): PopupWidget {
  const element = $(root) as unknown as { zqPopup: PopupPlugin };
  element.zqPopup(options);
  return element.zqPopup('instance');
}
