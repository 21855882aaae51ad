import { Components } from 'zqs/zqcomponentcore';
import { IndexerModel, type IndexerSection } from 'zqs/zqindexermodeltreedataprovider';
import { type _zqListView, LIST_CLASSES } from 'zqs/zqlistview';
import { Translations } from 'zqs/zqtranslation';

/** What the model needs of a list. */
type GroupedList = Pick<_zqListView, '_getGroupItemsCache' | '_scrollToGroupHeader'>;

const getText = (header: HTMLElement) => header.textContent?.trim() ?? '';

/** Leads an indexer through the groups of a list view, by the first characters of their headers. */
export class ListViewIndexerModel implements IndexerModel {
  /** @param list the engine of the list, or the id of its element, which may still have to come into the page */
  constructor(private readonly list: GroupedList | string) {}

  get listview(): GroupedList | undefined {
    if (typeof this.list !== 'string') return this.list;
    const element = document.getElementById(this.list);
    const list = element?.querySelector(`.${LIST_CLASSES.list}`) ?? element;
    const widget = list && Components.__GetWidgetConstructor(list, 'zqListView')?.('instance');
    return (widget as { engine: GroupedList } | undefined)?.engine;
  }

  getIndexableSections(): IndexerSection[] {
    return [...this.#getCharacters(), IndexerModel.SECTION_OTHERS];
  }

  getMissingSections(): IndexerSection[] {
    return this.getIndexableSections().filter((section) => !this.#findHeader(section));
  }

  /** A section without a group leads to the next one that has one. */
  async setSection(section: IndexerSection): Promise<IndexerSection | null> {
    const sections = this.getIndexableSections();
    const place = sections.indexOf(section);
    const target = place < 0 ? undefined : sections.slice(place).find((next) => this.#findHeader(next));
    const header = target === undefined ? undefined : this.#findHeader(target);
    if (target === undefined || !header) return null;
    this.listview?._scrollToGroupHeader(header);
    return target;
  }

  #getCharacters(): string[] {
    return Translations.getTranslatedString('zq-zqIndexer.indexerCharacters').split('|');
  }

  #findHeader(section: IndexerSection): HTMLElement | undefined {
    const groups = this.listview?._getGroupItemsCache() ?? [];
    const headers = groups.filter((header) => getText(header) !== '');
    if (section !== IndexerModel.SECTION_OTHERS) {
      return headers.find((header) => getText(header).startsWith(String(section)));
    }
    const characters = this.#getCharacters();
    return headers.find((header) => !characters.some((character) => getText(header).startsWith(character)));
  }
}
