/** Lets header and footer follow the rows sideways where they stand beside what scrolls. */
export function joinSections(scroller: HTMLElement, others: readonly HTMLElement[]): void {
  const follow = (leader: HTMLElement) => {
    const { scrollLeft } = leader;
    for (const section of [scroller, ...others]) {
      if (section.scrollLeft !== scrollLeft) section.scrollLeft = scrollLeft;
    }
  };
  scroller.addEventListener('scroll', () => follow(scroller));
  for (const section of others) {
    // Browsers take a control into sight that gets the focus. Nothing else may lead the rows.
    section.addEventListener('scroll', () =>
      follow(section.contains(document.activeElement) ? section : scroller),
    );
  }
}
