/**
 * Has what the mouse leaves hear of it, also when what lay under the mouse was taken out of the page meanwhile, as with
 * live data. Safari forgets then that the mouse was there.
 */

/** What the mouse is on, from the inside out. */
let places: Element[] = [];

function follow(event: MouseEvent): void {
  const { target, relatedTarget, clientX, clientY } = event;
  const around = event.composedPath();
  // Other browsers name what was around it here.
  const isForgotten = !relatedTarget && places[0]?.isConnected === false;
  const left = isForgotten ? places.filter((place) => place.isConnected && !around.includes(place)) : [];
  const details = { clientX, clientY, relatedTarget: target };
  left[0]?.dispatchEvent(new MouseEvent('mouseout', { ...details, bubbles: true }));
  for (const place of left) place.dispatchEvent(new MouseEvent('mouseleave', details));
  places = around as Element[];
}

function forget(): void {
  places = [];
}

document.addEventListener('mouseover', follow, { capture: true, passive: true });
document.addEventListener('mouseout', forget, { capture: true, passive: true });
