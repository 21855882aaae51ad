import { Component } from 'preact';
import { getKeyAttributes, type RowChunk, toNodeKey } from 'zqs/zqvcollection';
import type { WaterfallLayoutProps } from './waterfall-props';

export const CARD_CLASS = 'zq-waterfalllayout-item';

interface CardsProps extends Pick<WaterfallLayoutProps, 'itemTemplate'> {
  chunk: RowChunk;
}

/** Some of the cards. They are rendered again only when one of their rows has changed. */
export class Cards extends Component<CardsProps> {
  override shouldComponentUpdate(next: CardsProps): boolean {
    return next.chunk !== this.props.chunk || next.itemTemplate !== this.props.itemTemplate;
  }

  override render({ chunk, itemTemplate }: CardsProps) {
    return chunk.rows.map((row) => (
      // biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: no table has columns of cards, and `CardFocus` gives them their tab stop
      <div key={toNodeKey(row.key)} {...getKeyAttributes(row.key)} role="gridcell" class={CARD_CLASS}>
        {itemTemplate ? itemTemplate(row) : String(row.data ?? '')}
      </div>
    ));
  }
}
