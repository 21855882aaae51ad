import { Component, createRef, type VNode } from 'preact';
import { DomUtils } from 'zqs/zqdomutils';
import { placeCells } from './cell-places';
import { type LabelerProps, VLabeler } from './labelers';
import { getFormTheme } from './start-label-width';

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
  totalColumns: number;
}

/** One cell of a row, as wide as the columns that it spans with the gaps between them. */
export function VCellGenerator({ totalColumns, ...labelerProps }: CellProps) {
  const { colspan = 1 } = labelerProps;
  const span = Math.min(colspan, totalColumns);
  return (
    <div class="zq-flex-item" style={{ gridColumn: `span ${2 * span - 1}` }}>
      <VLabeler {...labelerProps} />
    </div>
  );
}

/** The columns of a row, all equally wide, and the gaps between them. */
function getTracks(totalColumns: number): string {
  const gap = getFormTheme().columnGap ?? '0px';
  return Array(totalColumns).fill('minmax(0, 1fr)').join(` ${gap} `);
}

function Gutter() {
  return <div class="zq-formlayout-column-gutter" />;
}

/** Lays fields out in rows of cells, as many side by side as fit. */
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
    return (
      <div ref={this.#root} class={`${ROOT_CLASS} ${countClass}`}>
        <div class={this.#getFormClasses()} style={{ columnCount: 1 }}>
          {this.#renderRows()}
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

  #renderRows(): VNode[] {
    const { formControls, labelEdge, labelWidth } = this.props;
    const totalColumns = this.#getColumns();
    const places = placeCells(
      formControls.map(({ props }) => props.colspan),
      totalColumns,
      false,
    );
    const rows: { cells: VNode[]; used: number }[] = [];
    places.forEach(({ row, column, span }, index) => {
      const control = formControls[index];
      rows[row] ??= { cells: [], used: 0 };
      if (column > 0) rows[row].cells.push(<Gutter />);
      rows[row].cells.push(
        <VCellGenerator
          key={control.key}
          colspan={span}
          totalColumns={totalColumns}
          labelEdge={labelEdge}
          labelWidth={labelWidth}
          labelText={control.props.labelHint}
        >
          {control}
        </VCellGenerator>,
      );
      rows[row].used = column + span;
    });
    return rows.map(({ cells, used }) => (
      <div class="zq-flex" data-zq-internal="" style={{ gridTemplateColumns: getTracks(totalColumns) }}>
        {cells}
        {this.#renderFillers(totalColumns - used, totalColumns)}
      </div>
    ));
  }

  /** Keep the cells of a row that isn't full as wide as those above them. */
  #renderFillers(count: number, totalColumns: number): VNode[] {
    return Array.from({ length: count }, (_, index) => (
      <>
        {index > 0 && <Gutter />}
        <VCellGenerator colspan={1} totalColumns={totalColumns} labelEdge="none" />
      </>
    ));
  }
}
