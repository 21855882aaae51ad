/** `zq-list-item-layout`: the parts of one list item, each in its place. */
import { Component } from 'preact';
import { customElement, type MetadataOf, Root, type Slot } from 'zqs/zqvcomponent';

export interface ListItemLayoutProps {
  /** What the item is about, in one line or a few. */
  children?: Slot;
  /** A small line above what the item is about. */
  overline?: Slot;
  /** What selects the item, such as a checkbox: at its very start. */
  selector?: Slot;
  /** A picture, an icon or initials, before the texts. */
  leading?: Slot;
  /** Smaller lines below what the item is about. */
  secondary?: Slot;
  /** A third line. */
  tertiary?: Slot;
  /** A few words at the end, such as a time. */
  metadata?: Slot;
  /** A picture, an icon or a badge at the end. */
  trailing?: Slot;
  /** Buttons for what people can do with the item. */
  action?: Slot;
  /** What stands below all texts, such as badges. */
  quaternary?: Slot;
  /** What leads on, such as an arrow: at the very end. */
  navigation?: Slot;
}

declare global {
  interface TorvikComponents {
    /** Arranges what an item of a list shows. */
    'zq-list-item-layout': { props: ListItemLayoutProps };
  }
}

const metadata: MetadataOf<ListItemLayoutProps> = {
  slots: {
    '': {},
    overline: {},
    selector: {},
    leading: {},
    secondary: {},
    tertiary: {},
    metadata: {},
    trailing: {},
    action: {},
    quaternary: {},
    navigation: {},
  },
};

@customElement('zq-list-item-layout')
export class ListItemLayout extends Component<ListItemLayoutProps> {
  static _metadata = metadata;

  override render(props: ListItemLayoutProps) {
    return (
      <Root class="zq-list-item-layout">
        {renderPart('selector', props.selector)}
        {renderPart('leading', props.leading)}
        <div class="zq-list-item-layout-texts">
          {renderPart('overline', props.overline)}
          {renderPart('primary', props.children)}
          {renderPart('secondary', props.secondary)}
          {renderPart('tertiary', props.tertiary)}
          {renderPart('quaternary', props.quaternary)}
        </div>
        <div class="zq-list-item-layout-end">
          {renderPart('metadata', props.metadata)}
          {renderPart('trailing', props.trailing)}
          {renderPart('action', props.action)}
        </div>
        {renderPart('navigation', props.navigation)}
      </Root>
    );
  }
}

/** Parts stay in the page while they are empty, so that the others keep their elements when one comes. */
function renderPart(name: string, content: Slot) {
  return <div class={`zq-list-item-layout-part zq-list-item-layout-${name}`}>{content}</div>;
}
