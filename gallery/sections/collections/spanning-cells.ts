/*
 * Shows a shift plan made with the sizes 200 and 14 in a grid where several cells can be selected,
 * and sets the sizes of its headers through the bound header object.
 */
import 'zqs/zqbindings';
import 'zqs/zqdatagrid';
import { ShiftPlan } from '../../shift-plan';
import '../../lists.css';

export const view = `
<h2>Spanning cells, with headers on all sides</h2>
<zq-data-grid class="gallery-list" data="[[plan]]" scroll-policy="scroll" aria-label="Shift plan"
    selection-mode="[[{ cell: 'multiple' }]]" header="[[header]]" style="height: 32rem; max-height: none"></zq-data-grid>`;

export default class SpanningCells {
  readonly plan = new ShiftPlan(200, 14);
  readonly header = {
    column: { style: 'width: 5.5rem' },
    columnEnd: { style: 'height: 2rem' },
    rowEnd: { style: 'width: 5rem' },
  };
}
