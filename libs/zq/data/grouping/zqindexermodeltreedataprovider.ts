import ko from 'knockout';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { ArrayDataProvider, type ArrayDataProviderOptions } from '../providers/zqarraydataprovider';
import { findSectionWithRows, getLabel, type IndexerModel, type IndexerSection } from './indexer-model';
import { SectionFinder, type SectionOptions } from './section-finder';
import { GroupingDataProvider } from './zqgroupingdataprovider';

export { IndexerModel, type IndexerSection } from './indexer-model';

export interface IndexerModelTreeDataProviderOptions<D = unknown>
  extends ArrayDataProviderOptions,
    SectionOptions<D> {
  /** Scrolls the collection that shows the rows to a section. Without it, the indexer can't move the collection. */
  scrollToSection?(label: string): unknown;
}

/** Groups rows into the sections of an alphabetic indexer, and is the indexer's model. Only sections with rows show. */
export class IndexerModelTreeDataProvider<K = unknown, D = unknown>
  extends GroupingDataProvider<K, D>
  implements IndexerModel
{
  readonly #sections: IndexerSection[];
  readonly #getUsedLabels: () => Set<string>;
  readonly #scrollToSection?: (label: string) => unknown;

  /** @param data the rows, or an observable that holds them */
  constructor(data: D[] | ko.Subscribable<D[]>, options: IndexerModelTreeDataProviderOptions<D> = {}) {
    const finder = new SectionFinder(options);
    const getRows = () => finder.sort(ko.unwrap(data) as D[]);
    const rows = ko.isSubscribable(data) ? ko.pureComputed(getRows) : getRows();
    super(new ArrayDataProvider<K, D>(rows, options), (row) => finder.findLabel(row), options, true);
    this.#sections = finder.sections;
    this.#getUsedLabels = () => new Set((ko.unwrap(rows) as D[]).map((row) => finder.findLabel(row)));
    this.#scrollToSection = options.scrollToSection;
  }

  getIndexableSections(): IndexerSection[] {
    return [...this.#sections];
  }

  getMissingSections(): IndexerSection[] {
    const labels = this.#getUsedLabels();
    return this.#sections.filter((section) => !labels.has(getLabel(section)));
  }

  /** A section without rows leads to the next one with some. */
  async setSection(section: IndexerSection): Promise<IndexerSection | null> {
    const target = findSectionWithRows(this.#sections, section, this.#getUsedLabels());
    if (!target || !this.#scrollToSection) return null;
    await this.#scrollToSection(getLabel(target));
    return target;
  }
}

registerLegacyNamespaceProp('IndexerModelTreeDataProvider', IndexerModelTreeDataProvider);

export default IndexerModelTreeDataProvider;
