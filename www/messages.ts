import { registerBundle } from 'zqs/zqloader';
import rootMessages from './resources/nls/root/messages.json';

const files = import.meta.glob<unknown>(['./resources/nls/*/messages.json', '!./resources/nls/root/*'], {
  import: 'default',
});

/** Lays the app's texts over those of the toolkit, so that both are looked up in one place. */
registerBundle('zqtranslations', {
  root: rootMessages,
  locales: Object.fromEntries(Object.entries(files).map(([path, load]) => [path.split('/')[3], load])),
});
