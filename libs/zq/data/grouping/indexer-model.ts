/** A section of an indexer: its text, or a record with that. */
export type IndexerSection = string | { label: string };

/** What an indexer shows and moves: the sections of a collection whose rows are grouped. */
export interface IndexerModel {
  /** The sections that the indexer shows, in their order. */
  getIndexableSections(): IndexerSection[];
  /** Those of them that have no rows. */
  getMissingSections(): IndexerSection[];
  /** Scrolls the collection to a section, and gives the one where it stands then; null when there is none. */
  setSection(section: IndexerSection): Promise<IndexerSection | null>;
}

export const IndexerModel = {
  /** The section of all that belongs into none of the others. */
  SECTION_OTHERS: '#',
} as const;

export function getLabel(section: IndexerSection): string {
  return typeof section === 'string' ? section : section.label;
}

/** A section, or the next one that has rows. */
export function findSectionWithRows(
  sections: IndexerSection[],
  section: IndexerSection,
  labels: { has(label: string): boolean },
): IndexerSection | undefined {
  const index = sections.indexOf(section);
  return index < 0 ? undefined : sections.slice(index).find((next) => labels.has(getLabel(next)));
}
