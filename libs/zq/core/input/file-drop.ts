import { AgentUtils } from '../base/agent-utils';
import { _createFileList } from './file-list';
import { type FileFacts, type FileLimits, type FileMessage, type FileTexts, findFaults } from './file-rules';

/** What the drag over a component is worth; "NA" when there is none. */
export type DropValidity = 'valid' | 'invalid' | 'NA';

export interface FileDropOwner {
  texts: FileTexts;
  /** The component. Moving onto something inside it is no leaving. */
  getRoot(): Element | null;
  getLimits(): FileLimits;
  showValidity?(validity: DropValidity): void;
  select(files: FileList, event: DragEvent): void;
  /** @param until while a drag goes on, resolves when it is over */
  refuse(messages: FileMessage[], event: DragEvent, until?: Promise<void>): void;
}

/** These browsers tell nothing about files before they are dropped. */
const SILENT_BROWSERS: string[] = [AgentUtils.BROWSER.SAFARI, AgentUtils.BROWSER.IE];

/** Takes files that are dropped on a component. */
export class FileDrop {
  #isInside = false;
  #isDroppable = false;
  #endRefusal?: () => void;

  constructor(private readonly owner: FileDropOwner) {}

  /** A drag is judged once, when it enters. Its files have no names yet: the drop judges anew. */
  readonly #handleDragOver = (event: DragEvent): void => {
    event.preventDefault();
    event.stopPropagation();
    if (this.#isInside) return;
    this.#isInside = true;
    const items = [...(event.dataTransfer?.items ?? [])] as FileFacts[];
    const isSilent = SILENT_BROWSERS.includes(AgentUtils.getAgentInfo().browser);
    const faults = isSilent ? undefined : this.#findFaults(items);
    this.#isDroppable = !faults;
    this.owner.showValidity?.(faults ? 'invalid' : 'valid');
    if (!faults) return;
    const until = new Promise<void>((resolve) => {
      this.#endRefusal = resolve;
    });
    this.owner.refuse(faults, event, until);
  };

  readonly #handleDragLeave = (event: DragEvent): void => {
    if (!this.#isInside) return;
    event.preventDefault();
    event.stopPropagation();
    if (!this.owner.getRoot()?.contains(event.relatedTarget as Node | null)) this.#end();
  };

  readonly #handleDrop = (event: DragEvent): void => {
    if (!this.#isInside) return;
    event.preventDefault();
    event.stopPropagation();
    const files = _createFileList(event.dataTransfer?.files ?? []);
    // Texts and links can be dropped, too.
    if (this.#isDroppable && files.length > 0) {
      const faults = this.#findFaults([...files]);
      if (faults) this.owner.refuse(faults, event);
      else this.owner.select(files, event);
    }
    this.#end();
  };

  /** For the element that files can be dropped on. */
  readonly handlers = {
    onDragEnter: this.#handleDragOver,
    onDragOver: this.#handleDragOver,
    onDragLeave: this.#handleDragLeave,
    onDragEnd: this.#handleDragLeave,
    onDrop: this.#handleDrop,
  };

  #findFaults(files: FileFacts[]): FileMessage[] | undefined {
    return findFaults(files, this.owner.getLimits(), this.owner.texts);
  }

  #end(): void {
    this.#isInside = false;
    this.owner.showValidity?.('NA');
    this.#endRefusal?.();
    this.#endRefusal = undefined;
  }
}
