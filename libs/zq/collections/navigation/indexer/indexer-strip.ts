import type { IndexerSection } from 'zqs/zqindexermodeltreedataprovider';

/** What an item of the strip stands for. */
export interface StripItem {
  /** The section that is gone to. */
  section: IndexerSection;
  /** All sections that the item stands for, when those between two letters are folded together. */
  run?: IndexerSection[];
}

function foldRun(run: IndexerSection[]): StripItem[] {
  if (run.length < 2) return run.map((section) => ({ section }));
  return [{ section: run[Math.round((run.length - 1) / 2)], run }];
}

/** Folds sections together until the strip has no more items than it has room for, spread evenly. */
export function foldSections(sections: IndexerSection[], room: number): StripItem[] {
  if (sections.length <= room) return sections.map((section) => ({ section }));
  const numLetters = Math.max(Math.floor((room + 1) / 2), 2);
  const places = Array.from({ length: numLetters }, (_, i) =>
    Math.round((i * (sections.length - 1)) / (numLetters - 1)),
  );
  return places.flatMap((place, i) => [
    ...(i > 0 ? foldRun(sections.slice(places[i - 1] + 1, place)) : []),
    { section: sections[place] },
  ]);
}
