import dayjs from 'dayjs';
import { Config } from 'zqs/zqconfig';
import { matchLocale } from 'zqs/zqloader';
// Where it is loaded, a switch brings the locale's names and week too. The screens that need them load later.
import 'zqs/zqlocaledata';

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

/** Switches the page to a language: texts, dates, reading direction. Where the app lacks it, English stays. */
export async function setLanguage(language: string): Promise<void> {
  const dateLocale = matchLocale(language, Object.keys(DATE_LOCALES));
  dayjs.locale(dateLocale ? (await DATE_LOCALES[dateLocale]()).default : 'en');
  await new Promise<void>((resolve) => Config.setLocale(language, resolve));
  document.documentElement.lang = language;
  document.dir = matchLocale(language, RIGHT_TO_LEFT) ? 'rtl' : 'ltr';
}
