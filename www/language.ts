import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import { Config } from 'zqs/zqconfig';
import { matchLocale } from 'zqs/zqloader';
import { Logger } from 'zqs/zqlogger';
// Where it is loaded, a switch brings the locale's names and week too. The screens that need them load later.
import 'zqs/zqlocaledata';

// Formats such as "lll", which each language fills in.
dayjs.extend(localizedFormat);

/** The languages of the app that are written from right to left. */
const RIGHT_TO_LEFT = ['ar', 'he'];

/** The date library's data for the languages of the app; English is built in. */
const DATE_LOCALES: Record<string, () => Promise<{ default: ILocale }>> = {
  ar: () => import('dayjs/locale/ar'),
  de: () => import('dayjs/locale/de'),
  es: () => import('dayjs/locale/es'),
  fi: () => import('dayjs/locale/fi'),
  fr: () => import('dayjs/locale/fr'),
  he: () => import('dayjs/locale/he'),
  it: () => import('dayjs/locale/it'),
  ja: () => import('dayjs/locale/ja'),
  ko: () => import('dayjs/locale/ko'),
  nl: () => import('dayjs/locale/nl'),
  pt: () => import('dayjs/locale/pt-br'),
  ru: () => import('dayjs/locale/ru'),
  sv: () => import('dayjs/locale/sv'),
  th: () => import('dayjs/locale/th'),
  tr: () => import('dayjs/locale/tr'),
  vi: () => import('dayjs/locale/vi'),
  'zh-Hans': () => import('dayjs/locale/zh-cn'),
  'zh-Hant': () => import('dayjs/locale/zh-tw'),
};

/** Built in, texts and all. */
const ENGLISH = 'en';

/**
 * Switches the page to a language: texts, dates, reading direction. Where the app lacks it, or can't load all of it,
 * the whole page is English.
 */
export async function setLanguage(language: string): Promise<void> {
  const isKnown = matchLocale(language, [ENGLISH, ...Object.keys(DATE_LOCALES)]);
  try {
    await switchLocale(isKnown ? language : ENGLISH);
  } catch (error) {
    Logger.error('The page stays English: %o', error);
    await switchLocale(ENGLISH);
  }
}

async function switchLocale(locale: string): Promise<void> {
  const dateLocale = matchLocale(locale, Object.keys(DATE_LOCALES));
  const dates = dateLocale ? (await DATE_LOCALES[dateLocale]()).default : ENGLISH;
  if (!(await Config.setLocale(locale))) throw new Error(`Texts of "${locale}" are missing`);
  dayjs.locale(dates);
  document.documentElement.lang = locale;
  document.dir = matchLocale(locale, RIGHT_TO_LEFT) ? 'rtl' : 'ltr';
}
