import type { LegendItem, LegendSection } from './legend-options';

/** The record of a row. Rows of a tree that have others below them have their records too. */
interface RowRecord extends LegendItem {
  sections?: RowRecord[];
}

function fillSection(section: LegendSection, records: readonly RowRecord[]): LegendSection {
  const items = records.filter(({ sections }) => !sections);
  const sections = records.flatMap(({ id, text, sections: inside }) =>
    inside ? [fillSection({ id, title: text, collapsible: 'on' }, inside)] : [],
  );
  return { ...section, ...(items.length > 0 && { items }), ...(sections.length > 0 && { sections }) };
}

/** The sections of a legend whose content comes from rows. */
export function toSections(records: readonly RowRecord[]): LegendSection[] {
  const { items, sections = [] } = fillSection({}, records);
  return items ? [{ items }, ...sections] : sections;
}
