/*
 * Turns a field's help, title and hints into nodes and hands them to the inherited part, which
 * renders, fades and removes them. Focus events and the field's own setting decide together
 * whether anything is due. Activation, reactivation and gaining focus all end in the same update,
 * which builds the content afresh; losing focus fades it out unless it is still due.
 */
import type { ComponentMessaging, MessagingArtifact, MessagingContent } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { Translations } from 'zqs/zqtranslation';
import { getHelpAddress, setHelpLink } from '../labels/help-source';
import { InlinePart } from './inline-part';
import { makeHint } from './message-nodes';

function makeLink(source?: string | null): HTMLElement[] {
  const address = getHelpAddress(source);
  if (!address) return [];
  const link = document.createElement('a');
  link.className = 'zq-helphints-anchor';
  link.tabIndex = 0;
  link.textContent = Translations.getTranslatedString('zq-zqEditableValue.helpSourceText');
  setHelpLink(link, address);
  const line = document.createElement('div');
  line.append(link);
  return [line];
}

/**
 * Shows help and hints below a field: at all times, or while the field has the focus. Then hints aren't asked for
 * before anyone reads them.
 */
export class InlineHelpHintsStrategy extends InlinePart {
  #listening?: AbortController;
  #hasFocus = false;

  constructor(artifacts: readonly MessagingArtifact[], host: HTMLElement) {
    super(artifacts, host, 'hints');
  }

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const root = this.GetRoot();
    // Focus that only moves about in the field, such as to the link, changes nothing.
    const isInside = ({ relatedTarget }: FocusEvent) => root.contains(relatedTarget as Node | null);
    // For focusin the related target is the element left, for focusout the one entered. It is null
    // when focus crosses the page's edge, which counts as outside.
    const handle = (event: FocusEvent) => {
      if (!isInside(event)) this.#setFocus(event.type === 'focusin');
    };
    root.addEventListener('focusin', handle, { signal });
    root.addEventListener('focusout', handle, { signal });
    // A field that already has the focus sends no focusin, so the state is read once here.
    this.#hasFocus = root.contains(document.activeElement);
    this.update();
  }

  override reactivate(artifacts: readonly MessagingArtifact[], host?: HTMLElement): void {
    super.reactivate(artifacts, host);
    this.update();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return 'title' in content || 'validatorHint' in content || 'converterHint' in content;
  }

  override update(): void {
    if (this.#isDue()) this.Show(this.#makeContent());
    else this.Hide();
  }

  override deactivate(): void {
    this.#listening?.abort();
    super.deactivate();
  }

  #isDue(): boolean {
    return this.#hasFocus || this.GetComponent()._ShowHelpHints() === 'always';
  }

  #setFocus(hasFocus: boolean): void {
    this.#hasFocus = hasFocus;
    // Where hints always show, losing focus just renders them again. Otherwise they fade, and
    // focus that returns meanwhile calls Show, which cancels the removal.
    if (this.#isDue()) this.update();
    else this.FadeOut();
  }

  #makeContent(): HTMLElement[] {
    const { definition, source } = this.GetComponent().options.helpHints ?? {};
    const [converterHint] = this.ShowConverterHint() ? this.GetConverterHint() : [];
    const validatorHints = this.ShowValidatorHint() ? this.GetValidatorHints() : [];
    // Empty texts add nothing: a definition, two validator hints and no more give three nodes.
    // With none at all the list is empty, and Show removes the part.
    return [
      ...makeHint('definition', definition),
      ...makeHint('instruction', this.ShowTitle() ? this.GetTitle() : '', true),
      ...makeHint('converter', converterHint),
      ...validatorHints.flatMap((hint) => makeHint('validator', hint)),
      ...makeLink(source),
    ];
  }
}
ZqObject.createSubclass(InlineHelpHintsStrategy, InlinePart, 'zq.InlineHelpHintsStrategy');
