/*
 * Draws everything of a text field apart from the input element, which comes in as children
 * together with a state from `useTextField`. The field's facts go into a context, where
 * descendants can read them. A read-only field takes a path of its own: it shows a text and
 * renders neither the children nor the end content. Otherwise the label edge decides whether the
 * label stands inside the styled frame or outside it. Both paths use the same assistance element
 * and the same ids, which tie label, input and help together.
 */
import type { ComponentChildren } from 'preact';
import { HiddenAccessible } from '../basics/hidden-accessible';
import { classNames } from '../style/class-names';
import { FormFieldContext } from '../surroundings/forms';
import { usePackTexts } from '../surroundings/texts';
import css from './fields.module.css';
import { LabelValueLayout } from './label-value-layout';
import { ReadonlyTextField, ReadonlyTextFieldInput } from './readonly-text-field';
import { StyledTextField } from './styled-text-field';
import { getAlignmentClass } from './text-field-classes';
import type { TextFieldProps, TextFieldState } from './use-text-field';
import { InlineUserAssistance } from './user-assistance';

/** The accessible label of a field that is loading. */
export function getLoadingAriaLabel(): string {
  // Reads the texts through a hook, so it may be called only while a component renders.
  return usePackTexts().formControl_loading();
}

function LoadingStatus() {
  return (
    <HiddenAccessible>
      <span role="status">{getLoadingAriaLabel()}</span>
    </HiddenAccessible>
  );
}

interface FrameProps {
  props: TextFieldProps;
  /**
   * Must come from `useTextField` called with the same `props`: label text and messages are read
   * from `props`, but ids, label edge and focus from here.
   */
  state: TextFieldState;
  /** Stands after the text. */
  end?: ComponentChildren;
  /** What a read-only field shows. */
  readonlyText?: string;
  /**
   * Takes precedence over the variant in the state; a read-only field becomes a "textarea"
   * instead.
   */
  isMultiline?: boolean;
  /** The input. */
  children: ComponentChildren;
}

/** Everything of a text field around its input: the frame with label and icons, and what it tells below. */
export function TextFieldFrame(frame: FrameProps) {
  const { props, state } = frame;
  // The edge from the state is already "none" when there is no label, whatever the props or the
  // form ask for, so no empty label is drawn.
  const { field, labelEdge } = state;
  const { isReadonly } = field;
  // Who can't change the value gets no demands: a disabled field with one error passes an empty
  // list below and no required hint, while its help can still show.
  const isLocked = isReadonly || field.isDisabled;
  const assistance = (
    <InlineUserAssistance
      assistiveText={props.assistiveText}
      fieldLabel={props.label}
      helpSourceLink={props.helpSourceLink}
      helpSourceText={props.helpSourceText}
      id={state.assistanceId}
      isRequiredShown={props.isRequiredShown && !isLocked}
      messages={isLocked ? [] : props.messages}
      userAssistanceDensity={state.userAssistanceDensity}
    />
  );
  // `assistance` was created above but is rendered inside this provider, and the place in the tree
  // decides which context it reads.
  return (
    <FormFieldContext.Provider value={field}>
      {isReadonly ? (
        <ReadonlyFrame {...frame} assistance={assistance} />
      ) : (
        <Labelled {...frame}>
          <StyledTextField
            {...state.focusWithinProps}
            hasInsideLabel={labelEdge === 'inside'}
            variant={frame.isMultiline ? 'multiline' : state.variant}
          >
            <div class="zq-text-field-container">
              <div class="zq-text-field-middle">
                {labelEdge === 'inside' && (
                  <div class="zq-text-field-label">
                    <FieldLabel {...frame} />
                  </div>
                )}
                {frame.children}
              </div>
              {frame.end && <span class="zq-text-field-end">{frame.end}</span>}
              {field.isLoading && <LoadingStatus />}
            </div>
            {assistance}
          </StyledTextField>
        </Labelled>
      )}
    </FormFieldContext.Provider>
  );
}

function FieldLabel({ props, state }: Pick<FrameProps, 'props' | 'state'>) {
  // An inside label never gets the class for truncation, even if the form asks for it.
  const isCut = state.labelWrapping === 'truncate' && state.labelEdge !== 'inside';
  return (
    <div class={classNames(['zq-label-group', isCut && css.cut])}>
      <label id={state.labelId} for={state.inputId}>
        {props.label}
      </label>
    </div>
  );
}

/** Puts a label beside the field or above it. */
function Labelled({ props, state, children }: FrameProps) {
  const { labelEdge, labelStartWidth } = state;
  // For "inside" and "none" the children pass through without a layout, since the frame draws an
  // inside label itself.
  if (labelEdge !== 'start' && labelEdge !== 'top') return <>{children}</>;
  const label = <FieldLabel props={props} state={state} />;
  return (
    <LabelValueLayout label={label} labelEdge={labelEdge} labelStartWidth={labelStartWidth}>
      {children}
    </LabelValueLayout>
  );
}

function ReadonlyFrame(frame: FrameProps & { assistance: ComponentChildren }) {
  const { props, state, isMultiline } = frame;
  // Without a label element its id must not be referenced, so `aria-labelledby` is left out and
  // `aria-label` alone can name the field. An "inside" edge still counts as having a label here.
  const hasLabel = state.labelEdge !== 'none';
  return (
    <ReadonlyTextField
      {...state.focusWithinProps}
      label={hasLabel && <FieldLabel props={props} state={state} />}
      labelEdge={state.labelEdge}
      labelStartWidth={state.labelStartWidth}
      variant={isMultiline ? 'textarea' : undefined}
      inlineUserAssistance={frame.assistance}
    >
      <ReadonlyTextFieldInput
        id={state.inputId}
        isMultiline={isMultiline}
        textAlign={state.textAlign}
        aria-label={state.inputProps['aria-label']}
        aria-labelledby={hasLabel ? state.labelId : undefined}
        aria-describedby={state.inputProps['aria-describedby']}
      >
        {frame.readonlyText}
      </ReadonlyTextFieldInput>
    </ReadonlyTextField>
  );
}

/** The classes of the input itself. */
export function getInputClasses({ textAlign }: TextFieldState): string {
  return classNames(['zq-text-field-input', getAlignmentClass(textAlign)]);
}
