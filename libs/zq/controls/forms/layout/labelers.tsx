import { type ComponentChildren, cloneElement, isValidElement, type VNode } from 'preact';
import { useState } from 'preact/hooks';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { _computeStartLabelWidth } from './start-label-width';
import '../labels/label-element';

export interface LabelerProps {
  /** The field, or several nodes that have no label of their own. */
  children?: ComponentChildren;
  labelEdge?: string;
  labelText?: string;
  /** The width of a label at the start, as a style length. */
  labelWidth?: string;
  colspan?: number;
}

interface LabelledProps extends LabelerProps {
  /** The id of the field. */
  forid?: string;
}

/** What labelers read and change of a field. */
interface FieldProps {
  id?: string;
  labelEdge?: string;
  labelHint?: string;
  children?: ComponentChildren;
}

type FieldNode = VNode<FieldProps>;

function toField(children: ComponentChildren): FieldNode | undefined {
  const nodes = [children].flat();
  return nodes.length === 1 && isValidElement(nodes[0]) ? (nodes[0] as FieldNode) : undefined;
}

function withProps(children: ComponentChildren, props: FieldProps): ComponentChildren {
  const field = toField(children);
  return field ? cloneElement(field, props) : children;
}

/** A field of the component pack may have a wrapper around it. */
function findPackField(field: FieldNode): FieldNode | undefined {
  const inner = toField(field.props.children);
  const isOfPack = typeof inner?.type === 'string' && inner.type.toLowerCase().startsWith('zq-c-');
  return isOfPack ? inner : undefined;
}

/** Labels the content of one cell. */
export function VLabeler(props: LabelerProps) {
  const { children, labelEdge, labelText } = props;
  const [ownId] = useState(() => ElementUtils.getUniqueId());
  if ([children].flat().every((child) => child == null)) return null;
  const field = toField(children);
  if (!field) return <VGroupLabeler {...props} />;
  const packField = findPackField(field);
  if (packField) return cloneElement(field, {}, cloneElement(packField, { labelEdge, labelHint: labelText }));

  const id = field.props.id || ownId;
  const named = { ...props, forid: id, children: cloneElement(field, { id }) };
  if (labelEdge === 'start') return <VStartLabeler {...named} />;
  if (labelEdge === 'top') return <VTopLabeler {...named} />;
  return cloneElement(
    field,
    labelEdge === 'inside' ? { labelEdge, labelHint: labelText } : { labelEdge: 'none' },
  );
}

/** One label before several nodes. It names the first that has an id. */
function VGroupLabeler(props: LabelerProps) {
  const { children, labelEdge } = props;
  const fields = [children].flat().filter(isValidElement) as FieldNode[];
  const named = { ...props, forid: fields.find(({ props: { id } }) => id)?.props.id };
  if (labelEdge === 'start') return <VStartLabeler {...named} />;
  if (labelEdge === 'top') return <VTopLabeler {...named} />;
  return <>{children}</>;
}

export function VTopLabeler({ children, forid, labelText }: LabelledProps) {
  return (
    <>
      <zq-label for={forid}>{labelText}</zq-label>
      {toField(children) ? (
        withProps(children, { labelEdge: 'provided' })
      ) : (
        // The cell has one row for labels, and one for what they name.
        <div class="zq-formlayout-inline-value">{children}</div>
      )}
    </>
  );
}

export function VStartLabeler({ children, colspan, forid, labelText, labelWidth = '33%' }: LabelledProps) {
  const width = _computeStartLabelWidth(labelWidth, colspan);
  const valueWidth = `calc(100% - ${width})`;
  return (
    <>
      <div class="zq-formlayout-inline-label" style={{ flex: `0 0 ${width}`, width, maxWidth: width }}>
        <zq-label for={forid}>{labelText}</zq-label>
      </div>
      <div
        class="zq-formlayout-inline-value"
        style={{ flex: `1 1 ${valueWidth}`, width: valueWidth, maxWidth: valueWidth }}
      >
        {withProps(children, { labelEdge: 'provided' })}
      </div>
    </>
  );
}
