/**
 * Every control in its states, for us who build them. A section is one file in `sections/<group>/`: it imports what
 * it shows, and exports the markup as `view` and the view model as its default.
 *
 * The address says everything, so that a picture can be taken of any state of affairs:
 * `?section=ground/lists&locale=ar&dir=rtl&width=phone`. Without a section it leads to the contents.
 */
import ko from 'knockout';
import 'zqs/theme/brevin.css';
import './gallery.css';
import 'zqs/zqbindings';
import { whenDocumentReady } from 'zqs/zqbootstrap';
import { Config } from 'zqs/zqconfig';
import { registerModules, registerTexts } from 'zqs/zqloader';
import 'zqs/zqlocaledata';
import 'zqs/zqmodule';

interface Section {
  view: string;
  default: new () => object;
}

const FOLDER = './sections/';
const files = Object.entries(import.meta.glob<Section>('./sections/*/*.{ts,tsx}'));
const sections = Object.fromEntries(
  files.map(([path, load]) => [path.slice(FOLDER.length).replace(/\.tsx?$/, ''), load]),
);
registerModules(sections);
registerTexts(
  Object.fromEntries(
    Object.entries(sections).map(([id, load]) => [`${id}.html`, async () => (await load()).view]),
  ),
);

const address = new URL(location.href);
const getSetting = (name: string, fallback: string) => address.searchParams.get(name) ?? fallback;

function getAddressWith(name: string, value: string): string {
  const changed = new URL(address);
  changed.searchParams.set(name, value);
  return changed.href;
}

/** A setting holds from the start of a page, as it would in an application. */
function makeSetting(label: string, name: string, choices: string[]) {
  const value = ko.observable(getSetting(name, choices[0]));
  value.subscribe((choice) => location.assign(getAddressWith(name, choice)));
  return { label, choices, value };
}

function toTitle(name: string): string {
  return name[0].toUpperCase() + name.slice(1).replaceAll('-', ' ');
}

const ids = Object.keys(sections).sort();
const current = getSetting('section', '');
const [locale, dir, width] = [
  getSetting('locale', 'en'),
  getSetting('dir', 'ltr'),
  getSetting('width', 'full'),
];

const page = {
  current,
  title: current ? toTitle(current.split('/')[1]) : document.title,
  groups: [...new Set(ids.map((id) => id.split('/')[0]))].map((group) => ({
    title: toTitle(group),
    sections: ids
      .filter((id) => id.startsWith(`${group}/`))
      .map((id) => ({ id, title: toTitle(id.split('/')[1]), address: getAddressWith('section', id) })),
  })),
  settings: [
    makeSetting('Language', 'locale', ['en', 'ar', 'de', 'fi', 'he', 'ja', 'ru', 'th']),
    makeSetting('Direction', 'dir', ['ltr', 'rtl']),
    makeSetting('Width', 'width', ['full', 'phone']),
  ],
};

await whenDocumentReady();
// A language that can't be loaded must not keep the page from the user. English is built in.
if (!(await Config.setLocale(locale))) await Config.setLocale('en');
document.documentElement.lang = Config.getLocale();
document.dir = dir;
document.body.dataset.width = width;
ko.applyBindings(page, document.body);
