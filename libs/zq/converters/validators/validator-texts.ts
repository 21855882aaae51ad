import { type TextParameters, Translations } from 'zqs/zqtranslation';

/** An application's own text, which may hold the places of the case's values. */
export type CustomText = string | null | undefined;

/** The texts with which an application replaces the toolkit's. */
export interface CustomTexts {
  hint?: CustomText;
  messageSummary?: CustomText;
  messageDetail?: CustomText;
}

/** The application's text when there is one, else the toolkit's under the key, with the values filled in. */
export function fillText(custom: CustomText, key: string, parameters: TextParameters): string {
  return custom == null
    ? Translations.getTranslatedString(key, parameters)
    : Translations.applyParameters(custom, parameters);
}

/** Tells the error of a failure whether the application has replaced the summary alone. */
export function describeTexts(summary: CustomText, detail: CustomText): { isSummaryOwn: boolean } {
  return { isSummaryOwn: summary != null && detail == null };
}

/** The application's hint, or null when there is none. */
export function fillHint(hint: CustomText, parameters: TextParameters): string | null {
  return hint == null ? null : Translations.applyParameters(hint, parameters);
}
