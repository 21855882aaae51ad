/** What a field tells below it: its messages, else help, else that it must be filled in. */
import type { ComponentChildren } from 'preact';
import { useEffect, useReducer, useRef } from 'preact/hooks';
import { afterMousePress, isMousePressed } from 'zqs/zqmousepress';
import { Link } from '../basics/link';
import { ComponentMessageContainer, type ComponentMessageData } from '../messages/component-message';
import { classNames } from '../style/class-names';
import { type FormFacts, useFormContext, useFormFieldContext } from '../surroundings/forms';
import { usePackTexts } from '../surroundings/texts';
import css from './fields.module.css';

type Density = FormFacts['userAssistanceDensity'];

/** A link to more help. */
export function InlineHelpSource({ source, children }: { source: string; children?: ComponentChildren }) {
  const texts = usePackTexts();
  // An empty text falls back to the standard words as well, so the link is not left without a
  // name.
  return (
    <Link href={source} target="_blank" placement="embedded">
      {children || texts.userAssistance_learnMore()}
    </Link>
  );
}

export interface InlineHelpProps {
  assistiveText?: string;
  sourceLink?: string;
  sourceText?: string;
}

export function InlineHelp({ assistiveText, sourceLink, sourceText }: InlineHelpProps) {
  // The text gets its own span only when a link follows it. With neither text nor link an empty
  // div would remain, which `InlineUserAssistance` avoids by checking both first.
  return (
    <div>
      {assistiveText && sourceLink ? <span class={css.helpText}>{assistiveText}</span> : assistiveText}
      {sourceLink && <InlineHelpSource source={sourceLink}>{sourceText}</InlineHelpSource>}
    </div>
  );
}

export interface InlineRequiredProps {
  /** Default: "end". */
  align?: 'start' | 'end';
  hasHelp?: boolean;
  hasMessages?: boolean;
}

/** Tells that the field must be filled in, unless there is more to tell. */
export function InlineRequired({ align = 'end', hasHelp = false, hasMessages = false }: InlineRequiredProps) {
  const texts = usePackTexts();
  // Help or messages only add a class; the element itself stays in the page.
  // `InlineUserAssistance` passes neither flag, because it gets to this component only when it
  // shows nothing else.
  const classes = [
    align === 'end' ? css.alignEnd : css.alignStart,
    (hasHelp || hasMessages) && css.notDisplayed,
  ];
  return <div class={classNames(classes)}>{texts.userAssistance_required()}</div>;
}

export interface InlineUserAssistanceContainerProps {
  id?: string;
  variant?: Density;
  children?: ComponentChildren;
}

export function InlineUserAssistanceContainer({ id, variant, children }: InlineUserAssistanceContainerProps) {
  return (
    <div
      id={id}
      class={classNames(['zq-user-assistance-inline-container', variant === 'efficient' && 'zq-efficient'])}
    >
      {children}
    </div>
  );
}

export interface InlineUserAssistanceProps {
  assistiveText?: string;
  /** Names the field in its messages. */
  fieldLabel?: string;
  /** Where there is more help. */
  helpSourceLink?: string;
  helpSourceText?: string;
  id?: string;
  isRequiredShown?: boolean;
  messages?: readonly ComponentMessageData[];
  userAssistanceDensity?: Density;
}

/** Keeps what shows under a mouse press as it was, since what lies below would move away from the click. */
function useStillUnderPress(content: ComponentChildren): ComponentChildren {
  // Holds the content that is on the page, which during a press may be older than what the caller
  // passes.
  const shown = useRef(content);
  const [, renderAgain] = useReducer<number, void>((count) => count + 1, 0);
  // Pressing a link in the help can take the focus from the input, which would swap or remove the
  // help before the button is released. The old content stays until then, so the click still lands
  // on the link.
  if (!isMousePressed()) shown.current = content;
  // Compares by identity. Elements are new at each render, so any render with content during a
  // press counts as late, while null after null doesn't.
  const isLate = shown.current !== content;
  // Runs after every render, because lateness can arise in any of them. The extra render after the
  // press then finds no button down and takes over the newest content.
  useEffect(() => {
    if (isLate) afterMousePress(renderAgain);
  });
  return shown.current;
}

export function InlineUserAssistance({ messages = [], id, ...props }: InlineUserAssistanceProps) {
  const { isReadonly } = useFormContext();
  const { isFocused } = useFormFieldContext();
  const { assistiveText, helpSourceLink, helpSourceText, userAssistanceDensity } = props;
  let content: ComponentChildren;
  // The first that applies wins: messages, then help while focused, then the required hint. A
  // required field with an assistive text shows the hint at first, the help once it has the focus,
  // and with one message only that message in both cases.
  if (messages.length > 0) {
    content = <ComponentMessageContainer fieldLabel={props.fieldLabel} messages={messages} />;
  } else if (isFocused && (assistiveText || helpSourceLink)) {
    content = (
      <InlineHelp assistiveText={assistiveText} sourceLink={helpSourceLink} sourceText={helpSourceText} />
    );
  } else if (props.isRequiredShown) content = <InlineRequired />;
  // With the "efficient" density the container stays even when empty, unless the form is
  // read-only. In other densities a field with nothing to tell renders null, and then no element
  // bears `id`.
  const isShown = content || (userAssistanceDensity === 'efficient' && !isReadonly);
  // The container is part of what is held back, so its appearing and vanishing also wait for the
  // end of a press.
  return useStillUnderPress(
    isShown ? (
      <InlineUserAssistanceContainer id={id} variant={userAssistanceDensity}>
        {content}
      </InlineUserAssistanceContainer>
    ) : null,
  );
}
