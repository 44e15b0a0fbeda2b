import type { DataSource } from '../../contracts/dashboard';
import type { DataBinding } from '../../contracts/widget';

/** The dataset of a widget. A renamed one keeps its widgets, and of two with one name the later counts. */
export function sourceOf(binding: DataBinding | undefined, sources: readonly DataSource[]): DataSource | undefined {
  const { data_id, data_name } = binding ?? {};
  const byId = data_id ? sources.find(({ id }) => String(id) === String(data_id)) : undefined;
  return byId ?? (data_name ? sources.findLast(({ name }) => name === data_name) : undefined);
}

/** The data sheet of a widget that the dashboard doesn't list: the widget reads it all the same. */
export const unlistedSource = (binding: DataBinding | null | undefined): DataSource | undefined =>
  binding?.data_id ? { id: binding.data_id, name: '', type: 2 } : undefined;
