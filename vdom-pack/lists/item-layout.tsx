import type { ComponentChildren } from 'preact';
import { Text, type TextProps } from '../basics/text';
import { useTabbableMode } from '../focus/tabbable-mode';
import { Flex, Grid } from '../layout/primitives';
import { classNames } from '../style/class-names';
import css from './item-layout.module.css';

const TEXT_STYLES = {
  overline: { variant: 'secondary', size: 'xs', lineClamp: 1 },
  primary: { variant: 'primary', size: 'md', weight: 'bold', lineClamp: 2 },
  secondary: { variant: 'secondary', size: 'sm', lineClamp: 2 },
  tertiary: { variant: 'secondary', size: 'xs', lineClamp: 1 },
} satisfies Record<string, TextProps>;

export interface ListItemTextProps {
  /** Default: "primary". */
  variant?: keyof typeof TEXT_STYLES;
  children?: ComponentChildren;
}

/** A line of an item. Where the keyboard is at work in the item, it reaches the line too. */
export function ListItemText({ variant = 'primary', children }: ListItemTextProps) {
  const { isTabbable, tabbableModeProps } = useTabbableMode();
  const text = <Text {...TEXT_STYLES[variant]}>{children}</Text>;
  if (!isTabbable || children === undefined || children === null || children === '') return text;
  return (
    // It is no control: a click on it is one on the item.
    <div class={css.text} {...tabbableModeProps} data-zq-clickthrough="enabled">
      {text}
    </div>
  );
}

export interface ListItemTextLayoutProps {
  overline?: ComponentChildren;
  primary?: ComponentChildren;
  secondary?: ComponentChildren;
  tertiary?: ComponentChildren;
}

/** The lines of an item below each other. */
export function ListItemTextLayout({ overline, primary, secondary, tertiary }: ListItemTextLayoutProps) {
  return (
    <Flex direction="column">
      <ListItemText variant="overline">{overline}</ListItemText>
      <ListItemText variant="primary">{primary}</ListItemText>
      <ListItemText variant="secondary">{secondary}</ListItemText>
      <ListItemText variant="tertiary">{tertiary}</ListItemText>
    </Flex>
  );
}

export interface ListItemLayoutProps extends ListItemTextLayoutProps {
  /** The checkbox that selects the item. */
  selector?: ComponentChildren;
  /** A picture or icon before the texts. */
  leading?: ComponentChildren;
  metadata?: ComponentChildren;
  trailing?: ComponentChildren;
  action?: ComponentChildren;
  /** Below the texts. */
  quaternary?: ComponentChildren;
  /** Below what stands at the end. */
  navigation?: ComponentChildren;
  /** Takes the place of the four lines. */
  children?: ComponentChildren;
}

/** The columns that an item needs, and what stands in them. */
export function getColumnsTemplate(
  selector: ComponentChildren,
  leading: ComponentChildren,
  metadata: ComponentChildren,
  trailing: ComponentChildren,
  action: ComponentChildren,
  quaternary: ComponentChildren,
  navigation: ComponentChildren,
) {
  const endContents = [metadata, trailing, action];
  const hasEnd = [...endContents, navigation].some(Boolean);
  return {
    columnsTemplate: [selector && 'auto', leading && 'auto', '1fr', hasEnd && 'auto']
      .filter(Boolean)
      .join(' '),
    firstCell: selector ? <div class={css.selector}>{selector}</div> : undefined,
    secondCell: leading ? <div class={css.centred}>{leading}</div> : undefined,
    lastCell: hasEnd ? (
      <div class={css.end}>
        {endContents.map((content) => (
          <div class={classNames([css.centred, Boolean(content) && css.filled])}>{content}</div>
        ))}
      </div>
    ) : undefined,
    hasSecondRow: Boolean(quaternary || navigation),
  };
}

/** Lays out what belongs to one item of a list. Parts that are absent take no room. */
export function ListItemLayout(props: ListItemLayoutProps) {
  const { selector, leading, metadata, trailing, action, quaternary, navigation, children } = props;
  const { columnsTemplate, firstCell, secondCell, lastCell, hasSecondRow } = getColumnsTemplate(
    selector,
    leading,
    metadata,
    trailing,
    action,
    quaternary,
    navigation,
  );
  const lines = [props.overline, props.primary, props.secondary, props.tertiary];
  return (
    <Grid gap="4x" gridTemplateColumns={columnsTemplate}>
      {firstCell}
      {secondCell}
      <div class={css.centred}>
        {children ? (
          <div class={css.textArea}>{children}</div>
        ) : (
          <div class={classNames([css.textArea, css.texts])}>
            {lines.map((line) => (
              <div>{line}</div>
            ))}
          </div>
        )}
      </div>
      {lastCell}
      {hasSecondRow && firstCell && <Text> </Text>}
      {hasSecondRow && secondCell && <Text> </Text>}
      {hasSecondRow && <div class={css.quaternary}>{quaternary}</div>}
      {hasSecondRow && lastCell && <div class={css.navigation}>{navigation}</div>}
    </Grid>
  );
}
