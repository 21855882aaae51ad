import { Translations } from 'zqs/zqtranslation';

const ENTITIES = new Map([
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&amp;', '&'],
]);

/** A label without its markup for bold and italic texts and line breaks. Other brackets are escaped. */
function processAriaLabel(label: string): string;
function processAriaLabel(label?: string | null): string | null | undefined;
function processAriaLabel(label?: string | null): string | null | undefined {
  return label
    ?.replace(/<|&#60;/g, '&lt;')
    .replace(/>|&#62;/g, '&gt;')
    .replace(/&lt;\/?[bi]&gt;/g, '')
    .replace(/\n|&#92;n|&lt;br\/?&gt;/g, '; ');
}

/** Turns labels that may hold simple markup into what a screen reader says. */
export const AriaUtils = {
  /** Stands between the parts of a description. */
  ARIA_LABEL_DESC_DELIMITER: '. ',

  processAriaLabel,

  /** The label as an attribute holds it, where nothing is escaped. */
  toSpokenText(label: string): string {
    return processAriaLabel(label).replace(/&(?:lt|gt|amp);/g, (entity) => ENTITIES.get(entity) as string);
  },
};

export const ResourceUtils = {
  /** Fills the numbered places of a translated pattern such as "{0}: {1}". */
  format(pattern: string, parameters: readonly (string | number)[]): string {
    return Translations.applyParameters(pattern, parameters);
  },
};
