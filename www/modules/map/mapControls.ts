import { Control, DomEvent, type Map as LeafletMap } from 'leaflet';

/** The button that shows where the phone is. */
export class LocateControl extends Control {
  constructor(
    private readonly label: string,
    private readonly locate: () => void,
  ) {
    super({ position: 'bottomright' });
  }

  override onAdd(_map: LeafletMap): HTMLElement {
    const button = document.createElement('button');
    button.type = 'button';
    button.className = 'leaflet-control leaflet-bar icon icon-target center-location-control';
    button.title = this.label;
    button.ariaLabel = this.label;
    // A tap on the button is none on the map.
    DomEvent.disableClickPropagation(button);
    button.addEventListener('click', this.locate);
    return button;
  }
}
