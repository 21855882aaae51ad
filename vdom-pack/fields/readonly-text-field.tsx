/*
 * Shows a form value that can't be changed, with its label beside it, above it or in the same box.
 * `ReadonlyTextField` works out the classes from the form and field contexts and then picks one of
 * two layouts, which only place what they are given. `ReadonlyTextFieldInput` is separate: it is
 * an element for the value itself, which can get the focus and announces itself as a read-only
 * text box.
 */
import type { ComponentChildren, JSX } from 'preact';
import { classNames } from '../style/class-names';
import { useFormContext, useFormFieldContext } from '../surroundings/forms';
import css from './fields.module.css';
import { LabelValueLayout } from './label-value-layout';
import {
  getAlignmentClass,
  getFormControlClasses,
  getReadonlyClasses,
  getTextFieldClasses,
  loadingStyles,
} from './text-field-classes';

/**
 * "label" is taken out so that the props below can declare it as any content.
 */
type Attributes = Omit<JSX.HTMLAttributes<HTMLDivElement>, 'label' | 'size' | 'ref'>;

interface LayoutProps extends Attributes {
  /** The width of a label beside the value. */
  labelStartWidth?: string;
  inlineUserAssistance?: ComponentChildren;
}

export interface ReadonlyTextFieldProps extends LayoutProps {
  label?: ComponentChildren;
  labelEdge?: string;
  /** "textarea" keeps the lines of the value. */
  variant?: string;
  /** What the field shows. For a password that isn't the value. */
  children?: ComponentChildren;
}

interface ClassProps {
  outerClasses: string;
  innerClasses: string;
}

export function StartTopLabelReadonlyTextField({
  outerClasses,
  innerClasses,
  label,
  labelEdge,
  labelStartWidth,
  inlineUserAssistance,
  children,
  ...attributes
}: LayoutProps & ClassProps & { label: ComponentChildren; labelEdge: 'start' | 'top' }) {
  // `class` follows the spread attributes, so a `class` among them is replaced. The assistance
  // stands outside the label layout, below both label and value.
  return (
    <div {...attributes} class={outerClasses}>
      <LabelValueLayout label={label} labelEdge={labelEdge} labelStartWidth={labelStartWidth}>
        <div class={innerClasses}>{children}</div>
      </LabelValueLayout>
      {inlineUserAssistance}
    </div>
  );
}

/**
 * `labelStartWidth` means nothing in this layout. It is picked out only so that it doesn't end up
 * as an attribute of the element.
 */
export function InsideLabelReadonlyTextField({
  outerClasses,
  innerClasses,
  labelStartWidth: _,
  inlineUserAssistance,
  children,
  ...attributes
}: LayoutProps & ClassProps) {
  return (
    <div {...attributes} class={outerClasses}>
      <div class={innerClasses}>{children}</div>
      {inlineUserAssistance}
    </div>
  );
}

/** A text that belongs to a form but can't be changed. */
export function ReadonlyTextField({ label, labelEdge, variant, children, ...props }: ReadonlyTextFieldProps) {
  const { isFormLayout, isReadonly } = useFormContext();
  const { isLoading = false } = useFormFieldContext();
  // An "inside" edge without a label doesn't count, or the box would be styled for a label that
  // isn't there.
  const hasInsideLabel = Boolean(label) && labelEdge === 'inside';
  // The box gets the look for an enabled form only if the context reports a form layout and the
  // form as a whole isn't read-only. The outer element is marked read-only in either case.
  const classes = {
    outerClasses: classNames([getFormControlClasses(hasInsideLabel), getTextFieldClasses(true)]),
    innerClasses: classNames([
      getReadonlyClasses(isFormLayout && !isReadonly, hasInsideLabel, variant),
      isLoading && loadingStyles,
    ]),
  };
  // The check of the label comes first: "start" or "top" without one would leave an empty label
  // column or line, so such a field takes the other layout.
  if (label && (labelEdge === 'start' || labelEdge === 'top')) {
    return (
      <StartTopLabelReadonlyTextField {...props} {...classes} label={label} labelEdge={labelEdge}>
        {children}
      </StartTopLabelReadonlyTextField>
    );
  }
  // Takes the rest: "inside", an absent or unknown edge, and no label. A label is then rendered in
  // the box right before the value, but gets the inside styling only for "inside".
  return (
    <InsideLabelReadonlyTextField {...props} {...classes}>
      {label}
      {children}
    </InsideLabelReadonlyTextField>
  );
}

interface ReadonlyTextFieldInputProps extends Omit<Attributes, 'value'> {
  /** Whether the text may have several lines. */
  isMultiline?: boolean;
  textAlign?: 'start' | 'end' | 'right';
}

/** The value of such a field. Tab reaches it, so that people who can't see it have it read out. */
export function ReadonlyTextFieldInput({
  isMultiline,
  textAlign,
  ...attributes
}: ReadonlyTextFieldInputProps) {
  // Spread before the caller's attributes, which can therefore replace any of these, such as
  // `tabIndex`. The class can't be replaced in that way, as it comes last.
  const role = {
    role: 'textbox',
    tabIndex: 0,
    'aria-readonly': true,
    'aria-multiline': isMultiline,
  } as const;
  return (
    <div {...role} {...attributes} class={classNames([css.readonlyInput, getAlignmentClass(textAlign)])} />
  );
}
