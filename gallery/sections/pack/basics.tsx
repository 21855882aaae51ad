/*
 * Draws buttons, chips, badges, texts, links and placeholders as one Preact component, which is
 * registered as a custom element; the exported view holds just its tag. Two constant tables and
 * two helpers produce the repeated examples, and render sets them beside those written out by
 * hand. The only state is the number of presses: the handler raises it, and the next render writes
 * the new number on the buttons.
 */
import { Badge, type BadgeProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_Badge';
import { Button, type ButtonProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_Button';
import { Chip } from '@kestavo/kestavotorvik-vdom/UNSAFE_Chip';
import { Divider, Flex, Skeleton, Spacer } from '@kestavo/kestavotorvik-vdom/UNSAFE_Flex';
import { Heading } from '@kestavo/kestavotorvik-vdom/UNSAFE_Heading';
import { HighlightText, Text } from '@kestavo/kestavotorvik-vdom/UNSAFE_HighlightText';
import { SvgIcoClose, SvgIcoView } from '@kestavo/kestavotorvik-vdom/UNSAFE_Icons';
import { Link } from '@kestavo/kestavotorvik-vdom/UNSAFE_Link';
import { Subheading } from '@kestavo/kestavotorvik-vdom/UNSAFE_Subheading';
import { Component, type ComponentChildren } from 'preact';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';

/**
 * Types only, with no effect at run time. The key must be the same tag name as in the decorator
 * and in view, and nothing ties the three strings together.
 */
declare global {
  interface TorvikComponents {
    'gallery-pack-basics': { props: object };
  }
}

/**
 * Without as const these would be plain strings, and neither a meaning nor a name built from it,
 * such as dangerSubtle, would pass as a variant of a badge.
 */
const MEANINGS = ['neutral', 'danger', 'warning', 'success', 'info'] as const;
/**
 * The name is no property of the button: render splits it off as caption and key, so it must be
 * unique within the table. The icons are elements made once, when the module loads, and each
 * render passes on the same ones.
 */
const BUTTONS: (ButtonProps & { name: string })[] = [
  { name: 'outlined' },
  { name: 'borderless', variant: 'borderless' },
  { name: 'full', variant: 'full' },
  { name: 'solid', variant: 'solid' },
  { name: 'disabled', isDisabled: true },
  { name: 'disabled, solid', isDisabled: true, variant: 'solid' },
  { name: 'small', size: 'sm' },
  { name: 'large', size: 'lg' },
  { name: 'with an icon', startIcon: <SvgIcoView /> },
  { name: 'icon only', startIcon: <SvgIcoClose />, display: 'icons', title: 'Close', variant: 'borderless' },
];

/**
 * A captioned frame for one example; whatever stands between its tags arrives as children and goes
 * below the caption.
 */
function Figure({ name, children }: { name: string; children: ComponentChildren }) {
  return (
    <figure>
      <figcaption>{name}</figcaption>
      {children}
    </figure>
  );
}

/**
 * Makes one badge for each meaning and leaves its look to the caller, whose function turns the
 * meaning into properties. For warning, the three calls give the variant warning, the variant
 * warningSubtle, and warning with the size sm. The meaning is also the text and the key.
 */
function showBadges(toProps: (meaning: (typeof MEANINGS)[number]) => BadgeProps) {
  return MEANINGS.map((meaning) => (
    <Badge key={meaning} {...toProps(meaning)}>
      {meaning}
    </Badge>
  ));
}

@customElement('gallery-pack-basics')
export class PackBasics extends Component<object, { presses: number }> {
  /**
   * Shared by the whole component, so a press on one button changes the text on all ten.
   */
  override state = { presses: 0 };

  /**
   * The component takes no properties of its own, hence the underscore. The state is typed through
   * this['state'], so a new field in the class's type parameter is known here without a second
   * declaration.
   */
  override render(_: object, { presses }: this['state']) {
    // Made anew in each render, so it adds to the number shown at that moment. It has to go
    // through setState, because a plain assignment to the state would not cause a new render.
    const press = () => this.setState({ presses: presses + 1 });
    return (
      <Root>
        <h2>Buttons</h2>
        <div class="states">
          {BUTTONS.map(({ name, ...props }) => (
            <Figure key={name} name={name}>
              <Button {...props} onAction={press}>
                Pressed {presses} times
              </Button>
            </Figure>
          ))}
          <Figure name="chips">
            <Chip accessibleLabel="3 machines" onAction={press}>
              3
            </Chip>
            <Chip accessibleLabel="120 machines" isDisabled>
              99+
            </Chip>
          </Figure>
        </div>
        <h2>Badges</h2>
        <div class="states">
          <Figure name="full">{showBadges((variant) => ({ variant }))}</Figure>
          <Figure name="subtle">{showBadges((meaning) => ({ variant: `${meaning}Subtle` }))}</Figure>
          <Figure name="small">{showBadges((variant) => ({ variant, size: 'sm' }))}</Figure>
          <Figure name="at the end edge">
            <Flex width="100%" align="center">
              Press 7
              <Badge variant="danger" edge="end">
                Down
              </Badge>
            </Flex>
          </Figure>
        </div>
        <h2>Texts</h2>
        <div class="states">
          <Figure name="headings">
            <Flex direction="column">
              <Heading size="lg">Large heading</Heading>
              <Heading>Heading</Heading>
              <Heading size="sm">Small heading</Heading>
              <Subheading>Subheading</Subheading>
            </Flex>
          </Figure>
          <Figure name="texts">
            <Flex direction="column">
              <Text size="xl" weight="bold">
                Bold and extra large
              </Text>
              <Text variant="secondary">Secondary</Text>
              <Text variant="disabled" size="sm">
                Disabled and small
              </Text>
              <Text lineClamp={2}>
                At most two lines of a text that tells at length how the pressure in the third tank has risen.
              </Text>
              <HighlightText matchText="tank">The tank in hall 2, and the Tank in hall 3</HighlightText>
            </Flex>
          </Figure>
          <Figure name="links">
            <Link href="#tank">Alone</Link>
            <Link href="#tank" variant="primary">
              Primary
            </Link>
            <span>
              Inside a{' '}
              <Link href="#tank" variant="primary" placement="embedded">
                running text
              </Link>
            </span>
          </Figure>
          <Figure name="something on its way">
            <Flex direction="column" width="100%">
              <Skeleton width="80%" />
              <Spacer height="2x" />
              <Skeleton width="60%" />
              <Divider />
              <Skeleton width="6x" height="6x" borderRadius="50%" />
            </Flex>
          </Figure>
        </div>
      </Root>
    );
  }
}

export const view = '<gallery-pack-basics></gallery-pack-basics>';

/**
 * Empty, because the markup above binds to nothing: the count lives in the state of the component.
 * Like the other sections, this one still exports a view and a default class.
 */
export default class Basics {}
