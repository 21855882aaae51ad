import { useFocusWithin } from '../focus/focus';
import { useId } from '../focus/use-id';
import { useLoadingIndicatorTimer } from '../input/timing';
import type { ComponentMessageData } from '../messages/component-message';
import { severities } from '../messages/vocabulary';
import {
  type FormFacts,
  type FormFieldFacts,
  useFormContext,
  useFormVariantContext,
} from '../surroundings/forms';

/** What all text fields share. */
export interface TextFieldProps {
  /** The id of the input. Default: one of its own. */
  id?: string;
  label?: string;
  /** Names a field without a label. */
  accessibleLabel?: string;
  ariaDescribedBy?: string;
  /** Default: that of the form, else "inside". "none" leaves the label to screen readers. */
  labelEdge?: FormFacts['labelEdge'] | 'none';
  /** The width of a label at the start. Default: that of the form, else "33%". */
  labelStartWidth?: string;
  textAlign?: FormFacts['textAlign'];
  placeholder?: string;
  /** Helps the user while the focus is in the field. */
  assistiveText?: string;
  /** Where there is more help. */
  helpSourceLink?: string;
  helpSourceText?: string;
  isDisabled?: boolean;
  isReadonly?: boolean;
  isRequired?: boolean;
  /** Whether the field says below it that it must be filled in. */
  isRequiredShown?: boolean;
  isLoading?: boolean;
  /** What is to say of the value. The most severe message colours the field. */
  messages?: readonly ComponentMessageData[];
  userAssistanceDensity?: FormFacts['userAssistanceDensity'];
  /** Default: that of the form. */
  variant?: string;
}

/** Several ids as one text; nothing when there are none. */
export function mergeIds(...ids: (string | null | undefined)[]): string | undefined {
  return ids.filter(Boolean).join(' ') || undefined;
}

/** That of the most severe message. */
function getSeverity(messages: readonly ComponentMessageData[]): string | undefined {
  return severities.find((severity) =>
    messages.some((message) => (message.severity ?? 'error') === severity),
  );
}

/**
 * What follows for the parts of a text field from its properties and its form: its facts, ids and attributes.
 * @param hasValue whether something stands in the field, so that its label has to make room
 */
export function useTextField(props: TextFieldProps, hasValue: boolean) {
  const form = useFormContext();
  const formVariant = useFormVariantContext();
  const ownId = useId();
  const inputId = props.id ?? ownId;
  const assistanceId = `${inputId}_assistance`;
  const labelId = `${inputId}_label`;
  const { messages = [], isDisabled = form.isDisabled, isReadonly = form.isReadonly } = props;
  // The help below the field has links, which take the focus.
  const { isFocusWithin, focusWithinProps } = useFocusWithin({ isDisabled });
  const severity = getSeverity(messages);
  const field: FormFieldFacts = {
    hasValue,
    isDisabled,
    isReadonly,
    isFocused: isFocusWithin,
    isLoading: useLoadingIndicatorTimer(props.isLoading ?? false),
    severity,
  };
  const { labelEdge = form.labelEdge, label } = props;
  return {
    field,
    inputId,
    labelId,
    assistanceId,
    labelEdge: label ? labelEdge : ('none' as const),
    labelStartWidth: props.labelStartWidth ?? form.labelStartWidth,
    labelWrapping: form.labelWrapping,
    textAlign: props.textAlign ?? form.textAlign,
    userAssistanceDensity: props.userAssistanceDensity ?? form.userAssistanceDensity,
    variant: props.variant ?? formVariant,
    focusWithinProps,
    inputProps: {
      id: inputId,
      disabled: isDisabled,
      // Inside the frame it would lie on the label.
      placeholder: labelEdge === 'inside' && label && !isFocusWithin ? undefined : props.placeholder,
      'aria-label': props.accessibleLabel ?? (labelEdge === 'none' ? label : undefined),
      'aria-describedby': mergeIds(props.ariaDescribedBy, assistanceId),
      'aria-invalid': severity === 'error' || undefined,
      'aria-required': props.isRequired || undefined,
    },
  };
}

export type TextFieldState = ReturnType<typeof useTextField>;
