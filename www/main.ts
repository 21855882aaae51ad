import ko from 'knockout';
import 'zqs/theme/brevin.css';
import 'leaflet/dist/leaflet.css';
import 'leaflet.markercluster/dist/MarkerCluster.Default.css';
import './css/app.css';
import 'zqs/zqbindings';
import { whenDocumentReady } from 'zqs/zqbootstrap';
import { Config } from 'zqs/zqconfig';
import { registerModules, registerTexts } from 'zqs/zqloader';
import 'zqs/zqmodule';
import { setLanguage } from './language';
import './messages';
import { menuConfig, moduleConfig } from './session';

/** Names what is below a folder by its path there, without the ending of code files. */
function nameByPath<T>(files: Record<string, T>, folder: string): Record<string, T> {
  return Object.fromEntries(
    Object.entries(files).map(([path, load]) => [path.slice(folder.length).replace(/\.ts$/, ''), load]),
  );
}

registerModules(nameByPath(import.meta.glob('./modules/*/*.ts'), './modules/'));
registerTexts(
  nameByPath(
    import.meta.glob<string>('./modules/*/*.html', { query: '?raw', import: 'default' }),
    './modules/',
  ),
);
registerTexts(
  nameByPath(
    import.meta.glob<string>('./components/headers/*.html', { query: '?raw', import: 'default' }),
    './',
  ),
);

await whenDocumentReady();
await setLanguage(Config.getLocale());
ko.applyBindings({ menuConfig, moduleConfig }, document.getElementById('root-container') as HTMLElement);
