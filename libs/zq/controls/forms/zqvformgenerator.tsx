/** Forms for components that render virtual nodes: what `zq-form-layout` is for the elements of a page. */
import { type FormGeneratorProps, VRowFormGenerator } from './layout/row-generator';

export { VLabeler, VStartLabeler, VTopLabeler } from './layout/labelers';
export { type FormGeneratorProps, VCellGenerator, VRowFormGenerator } from './layout/row-generator';
export { _computeStartLabelWidth } from './layout/start-label-width';

/** One field below the other. */
export function VColumnFormGenerator(props: FormGeneratorProps) {
  return <VRowFormGenerator {...props} columns={1} />;
}

export function VFormGenerator({
  direction,
  ...props
}: FormGeneratorProps & { direction?: 'column' | 'row' }) {
  return direction === 'column' ? <VColumnFormGenerator {...props} /> : <VRowFormGenerator {...props} />;
}
