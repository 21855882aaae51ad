/** The test names the frame of the page so that the choice outlives a reload. */
export const isAnimated = window.name === 'animated';

// Long enough to be seen, and no longer.
document.documentElement.style.setProperty('--zq-motion-normal', '40ms');

/** The views of both pages. @param region the markup of the region inside "incidents" */
export function views(region: string): Record<string, () => Promise<string>> {
  return {
    'home.html': async () => '<p>home</p>',
    'incidents.html': async () => `<div><p>incidents</p>${region}</div>`,
    'list.html': async () => '<button id="open" data-bind="click: open">list</button>',
    'details.html': async () => '<p>details</p>',
  };
}
