/*
 * Renders the controls for moving between pages: two arrows, a row of page links and a field for
 * typing a page number. It keeps no state: the current page comes in as a prop, and each control
 * only reports the wanted page through onGo, so what shows changes when the parent renders again
 * with a new page. Pages count from 0 in props and callbacks, but from 1 in the links and the
 * field, so the conversions between the two have to stay in step.
 */
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import 'zqs/zqinputtext';
import { NumberRangeValidator } from 'zqs/zqvalidator-numberrange';
import { getPageLinks } from './page-numbers';

/** The texts of the control. */
export type PagingText =
  | 'labelAccPageNumber'
  | 'labelAccPaging'
  | 'labelNavInputPage'
  | 'tipNavInputPage'
  | 'labelNavPreviousPage'
  | 'labelNavNextPage'
  | 'labelLoadMore'
  | 'labelLoadMoreMaxRows';

export type GetText = (key: PagingText, parameters?: Record<string, unknown>) => string;

interface PageNavigationProps {
  /** Counted from 0. */
  page: number;
  /** Counted from 1. */
  lastPage: number;
  /**
   * Also gets numbers outside the range, such as -1 from the previous arrow on page 0, and has to
   * refuse them.
   */
  hasPage(page: number): boolean;
  /** "numbers" links to pages by their number, "dots" to all of them by a dot. */
  type: 'numbers' | 'dots';
  /**
   * Applies to "numbers" only.
   */
  maxPageLinks: number;
  /** Which of the rows are shown. */
  rows: string;
  getText: GetText;
  onGo(page: number): void;
}

/**
 * Without grouping, page 1234 reads 1234 in the field, with no separator.
 */
const CONVERTER = new IntlNumberConverter({ maximumFractionDigits: 0, useGrouping: false });

/** Leads from page to page. */
export function PageNavigation(props: PageNavigationProps) {
  const { page, lastPage, hasPage, rows, getText, onGo } = props;
  // Takes what the field holds, counted from 1: with page 2 the field shows 3, and typing 5 calls
  // onGo(4). An emptied field gives null, which becomes 0, and text that is no number becomes NaN;
  // neither is above 0, so nothing happens.
  const goTo = (number: unknown) => {
    const next = Math.round(Number(number));
    if (number !== page + 1 && next > 0) onGo(next - 1);
  };
  const arrow = (kind: 'previous' | 'next', label: string, target: number) => (
    <PageArrow kind={kind} label={label} isEnabled={hasPage(target)} onGo={() => onGo(target)} />
  );
  return (
    <div class="zq-pagingcontrol-nav">
      {arrow('previous', getText('labelNavPreviousPage'), page - 1)}
      <PageLinks {...props} />
      {arrow('next', getText('labelNavNextPage'), page + 1)}
      <div class="zq-pagingcontrol-nav-input-section">
        <span class="zq-pagingcontrol-nav-label" aria-hidden="true">
          {getText('labelNavInputPage')}
        </span>
        <zq-input-text
          data-zq-binding-provider="none"
          class="zq-pagingcontrol-nav-input"
          labelHint={getText('labelNavInputPage')}
          labelEdge="none"
          title={getText('tipNavInputPage')}
          help={{ instruction: getText('tipNavInputPage') }}
          value={page + 1}
          converter={CONVERTER}
          validators={[new NumberRangeValidator({ min: 1, max: lastPage })]}
          readonly={lastPage === 1}
          onvalueChanged={(event: CustomEvent<{ value: unknown; updatedFrom: string }>) => {
            // Other changes of the value, such as a new page number set by rendering, must not ask
            // for a page again.
            if (event.detail.updatedFrom === 'internal') goTo(event.detail.value);
          }}
        />
      </div>
      {rows && <span class="zq-pagingcontrol-nav-input-summary">({rows})</span>}
    </div>
  );
}

function PageLinks({ page, lastPage, type, maxPageLinks, getText, onGo }: PageNavigationProps) {
  // An infinite limit is never below lastPage, so dots get a link for every page and no gaps.
  const links = getPageLinks(page + 1, lastPage, type === 'dots' ? Number.POSITIVE_INFINITY : maxPageLinks);
  // The last number before a gap makes its key unique: page 5 of 10 with 7 links gives 1, gap, 4
  // to 8, gap, 10, with the keys gap-1 and gap-8.
  let previous = 0;
  return (
    <div class={`zq-pagingcontrol-nav-pages zq-pagingcontrol-nav-pages-${type}`}>
      {links.map((link) => {
        if (link === 'gap') return <span key={`gap-${previous}`}>…</span>;
        previous = link;
        const isCurrent = link === page + 1;
        // A dot has no text, so its aria-label alone tells which page it leads to.
        return (
          <button
            key={link}
            type="button"
            class={`zq-pagingcontrol-nav-page${isCurrent ? ' zq-selected' : ''}`}
            aria-label={getText('labelAccPageNumber', { pageNum: link })}
            aria-current={isCurrent ? 'page' : undefined}
            onClick={() => !isCurrent && onGo(link - 1)}
          >
            {type === 'numbers' && link}
          </button>
        );
      })}
    </div>
  );
}

interface PageArrowProps {
  kind: 'previous' | 'next';
  label: string;
  isEnabled: boolean;
  onGo(): void;
}

/** Stays where it is when there is nowhere to go, and keeps the focus until that leaves. */
function PageArrow({ kind, label, isEnabled, onGo }: PageArrowProps) {
  // Unlike the native attribute, aria-disabled doesn't stop clicks, so the handler checks
  // isEnabled itself.
  return (
    <button
      type="button"
      class={`zq-pagingcontrol-nav-arrow ${isEnabled ? 'zq-enabled' : 'zq-disabled'}`}
      aria-label={label}
      aria-disabled={isEnabled ? undefined : 'true'}
      tabIndex={isEnabled ? 0 : -1}
      onClick={() => isEnabled && onGo()}
    >
      <span class={`zq-component-icon zq-icon-directional zq-pagingcontrol-${kind}-icon`} />
    </button>
  );
}
