/** What forms and fields tell the controls inside them. */
import { createContext } from 'preact';
import { useContext } from 'preact/hooks';

export interface FormFacts {
  isDisabled: boolean;
  /** Whether the control stands in a form layout. */
  isFormLayout: boolean;
  isReadonly: boolean;
  labelEdge: 'inside' | 'start' | 'top';
  /** The width of labels at the start. */
  labelStartWidth: string;
  labelWrapping: 'wrap' | 'truncate';
  textAlign: 'start' | 'end' | 'right';
  /** "reflow" makes room for help and messages only while there are any, "efficient" always. */
  userAssistanceDensity: 'reflow' | 'efficient';
}

export const DefaultFormContext: FormFacts = {
  isDisabled: false,
  isFormLayout: false,
  isReadonly: false,
  labelEdge: 'inside',
  labelStartWidth: '33%',
  labelWrapping: 'wrap',
  textAlign: 'start',
  userAssistanceDensity: 'reflow',
};

/** A form gives the members that differ from the defaults. */
export const FormContext = createContext<Partial<FormFacts>>({});

export function useFormContext(): FormFacts {
  return { ...DefaultFormContext, ...useContext(FormContext) };
}

/** What a field tells its own parts. */
export interface FormFieldFacts {
  hasValue?: boolean;
  isDisabled?: boolean;
  isFocused?: boolean;
  isLoading?: boolean;
  isReadonly?: boolean;
  /** That of its most severe message. */
  severity?: string;
}

export const FormFieldContext = createContext<FormFieldFacts>({
  hasValue: false,
  isDisabled: false,
  isFocused: false,
  isLoading: false,
  isReadonly: false,
});

export function useFormFieldContext(): FormFieldFacts {
  return useContext(FormFieldContext);
}

/** The variant of the form fields below that choose none themselves. */
export const FormVariantContext = createContext('default');

export function useFormVariantContext(): string {
  return useContext(FormVariantContext);
}
