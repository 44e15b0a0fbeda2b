import { FILTER_EVENT, publishEvent } from '../../../../charts/core/base/topics';
import type { ControlCondition, FilterEvent } from '../../../../contracts/dashboard';
import { activeScope } from '../../routing/filters';
import type { RuntimeWidget } from '../../widget';

/** Tells the dashboard what a control asks for now. One that drives nothing stays silent. */
export function publishFilter(
  control: RuntimeWidget,
  filter_type: FilterEvent['filter_type'],
  conditions: ControlCondition[],
): void {
  const params = activeScope(control).map(({ id, data_type, type, filed }) => ({
    id,
    data_type,
    type: Number(type),
    filed,
  }));
  if (params.length > 0) publishEvent(FILTER_EVENT, { id: control.id, filter_type, conditions, params }, control);
}
