import { dashboardOf } from '../../widget';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';

/** A control whose choice waits for the query button where the canvas has one. */
export abstract class WaitingControl<Value, Field extends ControlField<Value>> extends BaseFilterControl<Value, Field> {
  protected override publish(): void {
    const widgets = Object.values(dashboardOf(this)?.charts ?? {});
    if (!widgets.some(({ definitions }) => definitions.type === 'SearchButton')) super.publish();
  }
}
