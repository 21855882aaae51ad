/** A picture that the page has loaded, with its natural size in pixels. */
export interface LoadedImage {
  url: string;
  width: number;
  height: number;
}

type Callback = (image: LoadedImage) => void;

const loaded = new Map<string, LoadedImage>();
/** Who waits for the pictures that are on their way. */
const waiting = new Map<string, Callback[]>();

function loadNewImage(url: string, onLoad?: Callback | null): void {
  const callbacks = onLoad ? [onLoad] : [];
  waiting.set(url, callbacks);
  const element = document.createElement('img');
  element.addEventListener('load', () => {
    const image = { url, width: element.width, height: element.height };
    loaded.set(url, image);
    waiting.delete(url);
    for (const callback of callbacks) callback(image);
  });
  // The next one who asks tries again.
  element.addEventListener('error', () => waiting.delete(url));
  element.src = url;
}

/** Loads each picture once a page. */
export const ImageLoader = {
  /** Gives the picture if it is there already. The callback gets it in any case, as soon as it has loaded. */
  loadImage(url: string, onLoad?: Callback | null): LoadedImage | null {
    const image = loaded.get(url);
    const callbacks = waiting.get(url);
    if (image) onLoad?.(image);
    else if (!callbacks) loadNewImage(url, onLoad);
    else if (onLoad) callbacks.push(onLoad);
    return image ?? null;
  },

  loadNewImage,
};
