import { type Context, TextUtils } from 'zqs/zqlumo-toolkit';

/** Tells a drawing when a font has come that it is written in, since its texts come out in another size then. */
export class FontWatch {
  readonly #awaited = new WeakSet<FontFace>();

  constructor(
    private readonly context: Context,
    private readonly onChange: () => void,
  ) {}

  /** Called after each drawing: browsers begin to load a font when the first text in it is measured. */
  follow(): void {
    if (document.fonts.status !== 'loading') return;
    for (const face of document.fonts) {
      if (face.status !== 'loading' || this.#awaited.has(face)) continue;
      this.#awaited.add(face);
      face.loaded.then(
        () => TextUtils.forgetFont(this.context, face.family) && this.onChange(),
        // Then the drawing stays in the font that it has.
        () => {},
      );
    }
  }
}
