/*
 * Asks the user for a column's width in a dialog or a popup, and hands the answer to the table's
 * layout. The first opening builds the surface together with its form, and later ones use both
 * again. Each opening stores the column, which the form's submit handler reads when the user
 * applies a width.
 */
import { BINDING_PROVIDER_ATTR, CONTEXT_ATTR } from 'zqs/zqattributes';
import { Context } from 'zqs/zqcontext';
import 'zqs/zqdialog';
import 'zqs/zqpopup';
import { SizeForm } from 'zqs/zqsizeform';
import { ThemeUtils } from 'zqs/zqthemeutils';
import type { Table } from '../table';

type Surface = HTMLElementTagNameMap['zq-dialog' | 'zq-popup'];

/** Where the user types the width of a column. */
export class WidthPopup {
  #surface?: Surface;
  #form?: SizeForm;
  /**
   * The submit handler is made only once, so it takes the column from here and not from an
   * argument of open().
   */
  #column = -1;

  constructor(private readonly table: Table) {}

  async open(columnIndex: number): Promise<void> {
    const { tasks, layout, header, element } = this.table;
    this.#column = columnIndex;
    this.#surface ??= this.#make();
    // The task keeps the table busy until the surface is ready to be filled and opened.
    const endTask = tasks.start('is making the popup for the width of a column');
    await Context.getContext(this.#surface).getBusyContext().whenReady();
    endTask();
    // The form starts with the width in pixels that the layout has worked out, even where the
    // column's own option leaves it open.
    this.#form?.show(layout.getWidth(columnIndex));
    this.#surface.open(header.getHeaderCell(columnIndex) ?? element);
  }

  #make(): Surface {
    const { id, structure, layout } = this.table;
    const translate = (key: string) => this.table.component.getTranslatedString(key);
    const isDialog = ThemeUtils.getBehavior() === 'tamsel';
    const surface: Surface = document.createElement(isDialog ? 'zq-dialog' : 'zq-popup');
    surface.id = `${id}_resize_popup`;
    surface.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    surface.setAttribute(CONTEXT_ATTR, '');
    const close = () => surface.close();
    this.#form = new SizeForm({
      field: { id: `${id}_resize_width`, label: translate('labelColumnWidth') },
      cancelButton: { id: `${id}_resize_cancel`, label: translate('labelCancel') },
      submitButton: { id: `${id}_resize_apply`, label: translate('labelApply') },
      submit: (width) => {
        // This has to come before setWidth(), which shares out the room anew. With columns of 100,
        // 150 and 200 pixels and the second one set to 180, the first is held at 100, and the
        // third gets 200 as its new content and least width.
        layout.keepWidths(this.#column);
        layout.setWidth(this.#column, width);
        close();
      },
      cancel: close,
    });
    const title = translate('labelResizeColumn');
    const footer = document.createElement('div');
    footer.append(...this.#form.buttons);
    if (isDialog) {
      footer.slot = 'footer';
      Object.assign(surface, { dialogTitle: title });
      surface.append(this.#form.field, footer);
    } else {
      // Here the title needs a heading of its own, and the role and label are set by hand.
      footer.className = 'zq-table-popup-footer';
      const heading = document.createElement('h6');
      heading.className = 'zq-table-popup-title';
      heading.textContent = title;
      Object.assign(surface, { modality: 'modal', initialFocus: 'firstFocusable' });
      surface.setAttribute('role', 'dialog');
      surface.setAttribute('aria-label', title);
      surface.append(heading, this.#form.field, footer);
    }
    surface.addEventListener('zqClose', () => this.table.active.focus());
    structure.container.append(surface);
    return surface;
  }
}
