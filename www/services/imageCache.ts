import { Launcher, LONGEST_WAIT } from '../launcher';

/**
 * Images of the server, which gives them only to signed-in users. A page can't put the authorization on an image
 * element, so they are fetched once and then shown from memory.
 */
export class ImageCache {
  readonly #images = new Map<string, Promise<string>>();
  readonly #origin = new URL(Launcher.HOST, document.baseURI).origin;

  constructor(private readonly authorization: string) {}

  /** The address under which the image can be shown. */
  getImage(url: string): Promise<string> {
    // Those of others need no authorization, and must not see ours.
    if (new URL(url, document.baseURI).origin !== this.#origin) return Promise.resolve(url);
    let image = this.#images.get(url);
    if (!image) {
      image = this.load(url).then((blob) => URL.createObjectURL(blob));
      this.#images.set(url, image);
      // A failure is not kept, so that the image can be asked for again.
      image.catch(() => this.#images.delete(url));
    }
    return image;
  }

  /** Releases the images. Their addresses end. */
  async dispose(): Promise<void> {
    const images = await Promise.allSettled(this.#images.values());
    this.#images.clear();
    for (const image of images) if (image.status === 'fulfilled') URL.revokeObjectURL(image.value);
  }

  /** Loads an image of the server without keeping it, for those that are shown once. */
  async load(url: string): Promise<Blob> {
    const response = await fetch(url, {
      headers: { Authorization: this.authorization },
      signal: AbortSignal.timeout(LONGEST_WAIT),
    });
    if (!response.ok) throw new Error(`The image ${url} could not be loaded (${response.status})`);
    return response.blob();
  }
}
