import { Component, createRef, type VNode } from 'preact';
import { DomUtils } from 'zqs/zqdomutils';
import { type CellPlace, placeCells } from './cell-places';
import { type LabelerProps, VLabeler } from './labelers';

/** What a form reads of its fields. */
interface FormControlProps {
  colspan?: number;
  labelHint?: string;
}

export interface FormGeneratorProps extends Pick<LabelerProps, 'labelEdge' | 'labelWidth'> {
  formControls: VNode<FormControlProps>[];
  /** The most columns that the form has. It has fewer where they would be too narrow. Default: 1. */
  maxColumns?: number;
  /** The number of columns at any width. Default: 0, which lets the width decide. */
  columns?: number;
  readonly?: boolean;
  /** "efficient" keeps room for one line of assistance below each field. */
  userAssistanceDensity?: string;
  /** "truncate" cuts a label that is too long. */
  labelWrapping?: string;
}

/** Milliseconds in which a burst of changes of the width gives one measurement. */
const RESIZE_DELAY = 25;
const ROOT_CLASS = 'zq-form-layout';

interface CellProps extends LabelerProps {
  place: CellPlace;
}

/** One cell of the form, as wide as the columns that it spans. A row has room for the labels above its fields. */
export function VCellGenerator({ place: { row, column, span }, ...labelerProps }: CellProps) {
  const style = { gridArea: `${2 * row + 1} / ${column + 1} / span 2 / span ${span}` };
  return (
    <div class="zq-flex-item" style={style}>
      <VLabeler {...labelerProps} colspan={span} />
    </div>
  );
}

/** Lays fields out in rows, as many side by side as fit. */
export class VRowFormGenerator extends Component<FormGeneratorProps, { availableColumns: number }> {
  override state = { availableColumns: 0 };
  readonly #root = createRef<HTMLDivElement>();

  override componentDidMount(): void {
    DomUtils.addResizeListener(this.#root.current!, this.#measure, RESIZE_DELAY, true);
    this.#measure();
  }

  override componentDidUpdate(): void {
    this.#measure();
  }

  override componentWillUnmount(): void {
    DomUtils.removeResizeListener(this.#root.current!, this.#measure);
  }

  /** 0 when the number depends on the width and nothing is available yet. */
  _calculateColumns(availableColumns = 0): number {
    const { columns = 0, maxColumns = 1 } = this.props;
    const most = Math.max(1, maxColumns);
    if (columns > 0) return columns;
    return most > 1 ? Math.min(most, availableColumns) : most;
  }

  _calculateAvailableColumns(root: HTMLElement): number {
    const form = root.querySelector('.zq-form');
    const columnWidth = form && Number.parseFloat(getComputedStyle(form).columnWidth);
    const most = Math.max(1, this.props.maxColumns ?? 1);
    return columnWidth ? Math.max(1, Math.floor(root.offsetWidth / columnWidth)) : most;
  }

  readonly #measure = () => {
    const root = this.#root.current;
    if (!root || this._calculateColumns() > 0) return;
    const availableColumns = this._calculateAvailableColumns(root);
    if (availableColumns !== this.state.availableColumns) this.setState({ availableColumns });
  };

  override render({ columns = 0, maxColumns = 1 }: FormGeneratorProps) {
    const countClass = columns > 0 ? `zq-form-cols-${columns}-fixed` : `zq-form-cols-${maxColumns}`;
    const gridTemplateColumns = `repeat(${this.#getColumns()}, minmax(0, 1fr))`;
    return (
      <div ref={this.#root} class={`${ROOT_CLASS} ${countClass}`}>
        <div class={this.#getFormClasses()} style={{ gridTemplateColumns }}>
          {this.#renderCells()}
        </div>
      </div>
    );
  }

  #getFormClasses(): string {
    const { readonly, userAssistanceDensity, labelWrapping } = this.props;
    const isFullWidth = this.#getColumns() === 1;
    return [
      'zq-form',
      !readonly && 'zq-enabled',
      userAssistanceDensity === 'efficient' && 'zq-efficient',
      labelWrapping === 'truncate' && 'zq-formlayout-labels-nowrap',
      isFullWidth && 'zq-form-control-full-width',
      'zq-form-cols',
      'zq-formlayout-form-across',
    ]
      .filter(Boolean)
      .join(' ');
  }

  #getColumns(): number {
    return this._calculateColumns(this.state.availableColumns) || Math.max(1, this.props.maxColumns ?? 1);
  }

  /** All are siblings. Elements for the rows would make fields anew when they change rows, and lose what is typed. */
  #renderCells(): VNode[] {
    const { formControls, labelEdge, labelWidth } = this.props;
    const spans = formControls.map(({ props }) => props.colspan);
    return placeCells(spans, this.#getColumns(), false).map((place, index) => {
      const control = formControls[index];
      return (
        <VCellGenerator
          key={control.key}
          place={place}
          labelEdge={labelEdge}
          labelWidth={labelWidth}
          labelText={control.props.labelHint}
        >
          {control}
        </VCellGenerator>
      );
    });
  }
}
