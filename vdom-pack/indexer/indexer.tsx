import type { RefObject } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { skipScroller } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { useCollectionFocusRing, useCurrentKey } from '../focus/collection-focus';
import { useTabbableMode } from '../focus/tabbable-mode';
import { mergeProps } from '../input/merge-props';
import { Collection } from '../lists/collection';
import { scrollToVisible } from '../lists/virtual-range';
import { useSingleSelection } from '../selection/use-single-selection';
import type { ValueUpdateDetail } from '../shared/types';
import { classNames } from '../style/class-names';
import { usePackTexts } from '../surroundings/texts';
import css from './indexer.module.css';
import { updateSectionsPerTruncation } from './truncation';

export type SectionKey = string | number;

export interface Section {
  key: SectionKey;
  /** One character. Default: the key. */
  label?: string;
}

/** The key of the entry for all that belongs to no section. */
export const OTHERS_KEY = 'zq-others';

export interface IndexerProps {
  sections: readonly Section[];
  /** The key of the chosen section. */
  value?: SectionKey;
  accessibleLabel?: string;
  /** The user has chosen a section, or `OTHERS_KEY`. */
  onCommit?(detail: ValueUpdateDetail<SectionKey>): void;
}

const getLabel = ({ key, label = String(key) }: Section) => label;

/** The key that an entry stands for. Attributes hold only texts. */
function getKey(target: Element): SectionKey | undefined {
  const entry = target.closest<HTMLElement>('[data-zq-key]');
  if (!entry) return undefined;
  const { zqKey = '', zqKeyType } = entry.dataset;
  return zqKeyType === 'number' ? Number(zqKey) : zqKey;
}

const getEntries = (strip: Element) => [...strip.querySelectorAll<HTMLElement>('[data-zq-key]')];

/** Leads to each entry that a finger or pressed pointer slides to, also beside the strip. */
function useSlide(strip: RefObject<HTMLElement>, goTo: (entry: HTMLElement) => void) {
  /** Where the pointer is, as long as it was pressed in the strip. */
  const pointed = useRef<HTMLElement>();
  const findEntry = ({ clientY }: PointerEvent) => {
    const entries = getEntries(strip.current!);
    return entries.find((entry) => entry.getBoundingClientRect().bottom > clientY) ?? entries.at(-1);
  };
  return {
    onPointerDown(event: PointerEvent) {
      // A click follows where nothing moves.
      pointed.current = findEntry(event);
    },
    onPointerMove(event: PointerEvent) {
      if (!pointed.current || event.buttons !== 1) return;
      const entry = findEntry(event);
      if (!entry || entry === pointed.current) return;
      pointed.current = entry;
      strip.current!.setPointerCapture(event.pointerId);
      goTo(entry);
    },
    onPointerLeave() {
      pointed.current = undefined;
    },
  };
}

interface Selection {
  currentKey?: SectionKey;
  currentRef: RefObject<HTMLDivElement>;
  selectedKey?: SectionKey;
  isFocusRingVisible: boolean;
  isTabbable: boolean;
}

/**
 * What all entries have.
 * @param valueNow the number of the entry among those that show, from 1
 * @param name for screen readers, where the entry has no text that says enough
 */
function getCommonProps(key: SectionKey, valueNow: number, selection: Selection, name?: string) {
  const isCurrent = key === selection.currentKey;
  return {
    ref: isCurrent ? selection.currentRef : undefined,
    role: 'option' as const,
    class: classNames([css.entry, isCurrent && selection.isFocusRingVisible && css.focused]),
    tabIndex: isCurrent && selection.isTabbable ? 0 : -1,
    'aria-selected': key === selection.selectedKey,
    'aria-label': name,
    'data-zq-key': key,
    'data-zq-key-type': typeof key,
    'data-zq-valuenow': valueNow,
  };
}

/** A strip of letters along a list, which lead to its sections. */
export function Indexer({ sections, value, accessibleLabel, onCommit }: IndexerProps) {
  const texts = usePackTexts();
  const root = useRef<HTMLDivElement>(null);
  const currentRef = useRef<HTMLDivElement>(null);
  const [sectionsPerTruncation, setSectionsPerTruncation] = useState(1);
  const last = sections.length - 1;
  /** Of each run the first section shows, and the next one stands for the others. */
  const isShown = (index: number) =>
    index === last || sectionsPerTruncation <= 1 || index % sectionsPerTruncation <= 1;
  const { currentKey: latestKey, setCurrentKey } = useCurrentKey<SectionKey>();
  // Sections come and go, and one of them has to be in the tab order.
  const isThere =
    latestKey === OTHERS_KEY || sections.some(({ key }, index) => key === latestKey && isShown(index));
  const currentKey = isThere ? latestKey : sections[0]?.key;
  const { showFocusRing, pendingFocusRingChange, focusRingProps } = useCollectionFocusRing();
  const { selectionProps } = useSingleSelection(getKey, value, onCommit);
  const { isTabbable } = useTabbableMode();

  const fit = useRef(() => {});
  fit.current = () =>
    updateSectionsPerTruncation(
      root.current!.clientHeight,
      currentRef.current?.offsetHeight ?? 0,
      sections.length,
      sections[0]?.key,
      sectionsPerTruncation,
      setSectionsPerTruncation,
      setCurrentKey,
    );
  useLayoutEffect(() => {
    skipScroller(root.current!);
    const observer = new ResizeObserver(() => fit.current());
    observer.observe(root.current!);
    return () => observer.disconnect();
  }, []);
  useLayoutEffect(() => fit.current(), [sections]);

  const selection = {
    currentKey,
    currentRef,
    selectedKey: value,
    isFocusRingVisible: showFocusRing && !pendingFocusRingChange,
    isTabbable,
  };
  let count = 0;
  const renderSection = ({ index, data: section }: { index: number; data: Section }) => {
    if (!isShown(index)) return null;
    if (index !== last && index % sectionsPerTruncation === 1) {
      const end = Math.min(index - 1 + sectionsPerTruncation, last);
      const neighbours = { first: getLabel(sections[index - 1]), second: getLabel(sections[end]) };
      const isChosen = sections.slice(index, end).some(({ key }) => key === value);
      const separator = getCommonProps(
        section.key,
        ++count,
        { ...selection, selectedKey: isChosen ? section.key : undefined },
        texts.indexer_between(neighbours),
      );
      return <div {...separator} key={section.key} class={classNames([separator.class, css.separator])} />;
    }
    const entry = (
      <div {...getCommonProps(section.key, ++count, selection)} key={section.key}>
        {getLabel(section)}
      </div>
    );
    if (index !== last) return entry;
    const others = getCommonProps(OTHERS_KEY, count + 1, selection, texts.indexer_others());
    return [
      entry,
      <div {...others} key={OTHERS_KEY}>
        #
      </div>,
    ];
  };

  const handleKey = (event: KeyboardEvent) => {
    const entries = getEntries(root.current!);
    // Keys may be faster than renders, so the current entry isn't asked.
    const place = entries.indexOf(event.target as HTMLElement);
    const places: Record<string, number> = {
      ArrowDown: place + 1,
      ArrowUp: place - 1,
      Home: 0,
      End: entries.length - 1,
    };
    const key = getPressedKey(event);
    if (!Object.hasOwn(places, key)) return;
    event.preventDefault();
    entries[places[key]]?.focus();
  };
  const slideProps = useSlide(root, (entry) => {
    const key = getKey(entry)!;
    setCurrentKey(key);
    scrollToVisible(entry, root.current);
    if (key !== value) onCommit?.({ value: key });
  });
  const navigationProps = {
    onKeyDown: handleKey,
    onFocusIn: ({ target }: FocusEvent) => setCurrentKey(getKey(target as Element)),
  };

  return (
    <div
      {...mergeProps<object>(focusRingProps, selectionProps, navigationProps, slideProps)}
      ref={root}
      role="listbox"
      aria-label={accessibleLabel}
      class={css.indexer}
    >
      <Collection items={sections}>{renderSection}</Collection>
    </div>
  );
}
