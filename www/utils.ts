import $ from 'zqs/zqjquery';
import App from './app';
import config from './config';

type ClickHandler = (event: JQuery.TriggeredEvent) => void;

const SIZE_UNITS = ['bytes', 'kb', 'mb', 'gb', 'tb'];

function warn(message: string): void {
  App.showWarningDialog(App.getTranslatedText('warning'), message, App.getTranslatedText('ok'));
}

export default {
  /** Whether a file is small enough; warns when not. Sizes are in bytes. */
  validateFileSize(size: number, limit?: number): boolean {
    const maximum = limit || config.DEFAULT_ASSET_TYPE_IMAGE_LIMIT;
    if (size <= maximum) return true;
    warn(App.getTranslatedText('fileSizeTooBig', { size: this.fileSizeToBytes(maximum) }));
    return false;
  },

  /** Whether a file of this type can be used as an image; warns when not. */
  validateImageType(type: string): boolean {
    if (config.IMAGE_TYPES.includes(type.toLowerCase())) return true;
    warn(App.getTranslatedText('notImageType'));
    return false;
  },

  /** A size in bytes as people write it, with as many fraction digits as asked for. */
  fileSizeToBytes(fileSize: number, decimal = 0): string {
    if (fileSize === 0) return App.getTranslatedText('noByte');
    const unit = Math.floor(Math.log(fileSize) / Math.log(1024));
    return (fileSize / 1024 ** unit).toFixed(decimal) + App.getTranslatedText(SIZE_UNITS[unit]);
  },

  getMobileOperatingSystem(
    agent = navigator.userAgent || navigator.vendor,
  ): 'windows' | 'android' | 'ios' | 'unknown' {
    // Phones with Windows also name Android.
    if (/windows phone/i.test(agent)) return 'windows';
    if (/android/i.test(agent)) return 'android';
    return /iPad|iPhone|iPod/.test(agent) && !('MSStream' in window) ? 'ios' : 'unknown';
  },

  addOrRemoveClickEvent(
    rootSelector: string,
    elementSelector: string,
    rootHandler: ClickHandler,
    elementHandler: ClickHandler,
    addBool: boolean,
  ): void {
    const handlers: [string, ClickHandler][] = [
      [rootSelector, rootHandler],
      [elementSelector, elementHandler],
    ];
    for (const [selector, handler] of handlers) {
      if (addBool) $(selector).on('click', handler);
      else $(selector).off('click', handler);
    }
  },
};
