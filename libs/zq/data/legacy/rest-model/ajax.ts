import { Context } from 'zqs/zqcontext';
import $ from 'zqs/zqjquery';
import type { RequestHandle } from './request-options';

/** Makes a request. The page is busy until it has ended, in whatever way. */
export function ajax(settings: JQuery.AjaxSettings): RequestHandle {
  return $.ajax({
    ...settings,
    beforeSend(request, finalSettings) {
      const result = settings.beforeSend?.call(this, request, finalSettings);
      if (result === false) return false;
      const busyContext = Context.getPageContext().getBusyContext();
      // Registered before the callbacks of the request, which may fail.
      request.always(busyContext.addBusyState({ description: `waiting for ${settings.url}` }));
    },
  });
}
