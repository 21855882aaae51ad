/*
 * Writes the first converter hint into the component's `placeholder` option on activation, on
 * reactivation and on each update.
 */
import { ZqObject } from 'zqs/zqcore-base';
import type { ComponentMessaging, MessagingArtifact } from './component-messaging';
import { MessagingStrategy } from './messaging-strategy';

/** Shows the converter hint as the component's placeholder. */
export class PlaceholderMessagingStrategy extends MessagingStrategy {
  override activate(componentMessaging: ComponentMessaging): void {
    // Has to come first, since the hint, the launcher and the component are all read through what
    // this stores.
    super.activate(componentMessaging);
    this._refreshPlaceholder();
  }

  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    // Stores the new artifacts before the refresh, which checks them for "converterHint".
    super.reactivate(artifacts);
    this._refreshPlaceholder();
  }

  override update(): void {
    super.update();
    this._refreshPlaceholder();
  }

  override ShowPlaceholderContent(): boolean {
    return this.ShowConverterHint();
  }

  _refreshPlaceholder(): void {
    // Hints after the first are ignored; an empty list gives undefined, and the option then keeps
    // its present value.
    const [hint] = this.GetConverterHint();
    if (!hint || !this.ShowPlaceholderContent() || !this.GetLauncher()) return;
    // The mark tells the component that the application did not set this placeholder.
    this.GetComponent().option({ placeholder: hint }, { _context: { internalMessagingSet: true } });
  }
}
ZqObject.createSubclass(PlaceholderMessagingStrategy, MessagingStrategy, 'zq.PlaceholderMessagingStrategy');
