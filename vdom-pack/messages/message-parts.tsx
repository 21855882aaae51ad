/*
 * The pieces from which banners, toasts and inline messages are put together: close button,
 * summary, timestamp, icon and details. They keep no state; each draws what it is given, and the
 * variant picks the classes. Banners also get class names through markBanner, so that pages and
 * themes can reach their parts. Icons and details can come from a template of the application,
 * which is called with the message item.
 */
import type { ComponentChildren } from 'preact';
import { SvgIcoClose } from '../basics/icons';
import { Button } from '../buttons/button';
import { Flex } from '../layout/primitives';
import { classNames } from '../style/class-names';
import { useUser } from '../surroundings/environment';
import css from './messages.module.css';
import type { MessageRenderer } from './renderers';
import { formatTimestamp } from './timestamp';
import type { MessageItem, MessageVariant, Severity } from './vocabulary';

/** Where pages and themes find the parts of banners. */
function markBanner(variant: MessageVariant, part: string): string | false {
  // Toasts and inline messages get false instead of a name; for a banner, "detail" gives
  // "zq-c-messagebanner-detail".
  return variant === 'banner' && `zq-c-messagebanner-${part}`;
}

export interface MessageCloseButtonProps {
  onAction?(): void;
  /** Renders another button. */
  buttonRenderer?(
    title: string,
    onAction: (() => void) | undefined,
    variant: MessageVariant,
  ): ComponentChildren;
  title?: string;
  variant?: MessageVariant;
}

export function MessageCloseButton({
  onAction,
  buttonRenderer,
  title = 'Close',
  variant = 'banner',
}: MessageCloseButtonProps) {
  // A button from `buttonRenderer` has to call the `onAction` it is handed, since nothing else
  // here reports the click.
  return (
    <div class={classNames(['zq-message-close', markBanner(variant, 'close-icon'), css.close])}>
      {buttonRenderer ? (
        buttonRenderer(title, onAction, variant)
      ) : (
        <Button
          startIcon={<SvgIcoClose size="4.5x" />}
          size="sm"
          title={title}
          variant="borderless"
          display="icons"
          onAction={onAction}
        />
      )}
    </div>
  );
}

export function MessageSummary({ text, variant = 'banner' }: { text: string; variant?: MessageVariant }) {
  const heading = { role: 'heading', 'aria-level': 3 } as const;
  return (
    <div {...heading} class={classNames([markBanner(variant, 'summary'), css.summary, css[variant]])}>
      {text}
    </div>
  );
}

export function MessageTimestamp({ value, variant = 'banner' }: { value: string; variant?: MessageVariant }) {
  // Without a user the locale is undefined, and Intl then formats in the default locale of the
  // browser.
  const user = useUser();
  return (
    <div class={classNames([markBanner(variant, 'timestamp'), css.timestamp])}>
      {formatTimestamp(value, user?.locale)}
    </div>
  );
}

/** An icon that the application draws in place of that of the severity. */
export function MessageCustomStartIcon({ item, renderer }: { item: MessageItem; renderer: MessageRenderer }) {
  // The template is called as a plain function, so hooks in it would belong to this component.
  return (
    <div role="presentation" class={css.customIcon}>
      {renderer(item)}
    </div>
  );
}

export interface MessageStartIconProps {
  severity: Severity;
  variant?: MessageVariant;
  /** The words for the severities. */
  translations?: Partial<Record<Severity, string>>;
}

export function MessageStartIcon({ severity, variant = 'banner', translations }: MessageStartIconProps) {
  // The span has no text of its own, so the title is what names the image. A severity without an
  // entry in `translations` leaves it unnamed.
  const icon = (
    <span
      role="img"
      title={translations?.[severity]}
      class={classNames(['zq-component-icon zq-message-status-icon', `zq-message-${severity}`, css.icon])}
    />
  );
  // Inline icons stand as they are; the others are centred over the full height of their box.
  return (
    <div role="presentation" class={classNames([markBanner(variant, 'start-icon'), css.startIcon])}>
      {variant === 'inline' ? (
        icon
      ) : (
        <Flex align="center" height="100%">
          {icon}
        </Flex>
      )}
    </div>
  );
}

/**
 * An empty text becomes null too, so that MessageDetail leaves out its element altogether.
 */
const renderDetail: MessageRenderer = ({ data }: MessageItem) => data.detail || null;

export interface MessageDetailProps {
  item: MessageItem;
  /** Shows more than a text. */
  renderer?: MessageRenderer;
  variant?: MessageVariant;
}

export function MessageDetail({ item, renderer = renderDetail, variant = 'banner' }: MessageDetailProps) {
  const detail = renderer(item);
  // Only null and undefined mean that there are no details. A template that returns '' or 0 still
  // gets the element around it.
  if (detail === null || detail === undefined) return null;
  return <div class={classNames([markBanner(variant, 'detail'), css.detail, css[variant]])}>{detail}</div>;
}
