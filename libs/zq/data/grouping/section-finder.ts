import { Config } from 'zqs/zqconfig';
import { Translations } from 'zqs/zqtranslation';
import { readPath } from '../contract/row-access';
import type { Comparator } from '../contract/sorting';
import { getLabel, IndexerModel, type IndexerSection } from './indexer-model';

export interface SectionOptions<D = unknown> {
  /** In their order. The letters of the page's language when absent. */
  sections?: IndexerSection[];
  /** Gives the label of a row's section. Without it, that is the one for the first letter of the row's text. */
  groupingStrategy?(row: D): string;
  /** The field that holds the text of a row. When absent, rows are texts themselves. */
  groupingAttribute?: string;
  /** The order of the rows within a section; they keep their own when it is absent. */
  sortComparatorFunction?: Comparator<D>;
}

/** Finds the sections of rows. */
export class SectionFinder<D> {
  /** All sections, the one for other rows last. */
  readonly sections: IndexerSection[];
  readonly #places: Map<string, number>;
  readonly #compareLetters = new Intl.Collator(Config.getLocale(), { sensitivity: 'base' }).compare;
  readonly #labelsByLetter = new Map<string, string | undefined>();

  constructor(private readonly options: SectionOptions<D>) {
    const letters = () => Translations.getTranslatedString('zq-zqIndexer.indexerCharacters').split('|');
    this.sections = [...(options.sections ?? letters()), IndexerModel.SECTION_OTHERS];
    this.#places = new Map(this.sections.map((section, place) => [getLabel(section), place]));
  }

  findLabel(row: D): string {
    const { groupingStrategy, groupingAttribute } = this.options;
    const text = (groupingAttribute && readPath(row, groupingAttribute)) || row;
    const label = groupingStrategy ? groupingStrategy(row) : this.#findByFirstLetter(String(text).trim());
    return label !== undefined && this.#places.has(label) ? label : IndexerModel.SECTION_OTHERS;
  }

  /** Puts rows in the order of their sections. */
  sort(rows: D[]): D[] {
    const { sortComparatorFunction = () => 0 } = this.options;
    const placed = rows.map((row) => ({ row, place: this.#places.get(this.findLabel(row)) as number }));
    placed.sort((row1, row2) => row1.place - row2.place || sortComparatorFunction(row1.row, row2.row));
    return placed.map(({ row }) => row);
  }

  /** Letters with accents may have a section of their own. */
  #findByFirstLetter([letter = '']: string): string | undefined {
    if (!this.#labelsByLetter.has(letter)) {
      const baseLetter = letter.normalize('NFD').charAt(0);
      this.#labelsByLetter.set(letter, this.#findLetter(letter) ?? this.#findLetter(baseLetter));
    }
    return this.#labelsByLetter.get(letter);
  }

  #findLetter(letter: string): string | undefined {
    return [...this.#places.keys()].find((label) => this.#compareLetters(label, letter) === 0);
  }
}
