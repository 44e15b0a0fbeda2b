import type { Json } from '../../contracts/widget';
import type { QueryForm } from './QueryForm';

/** What is chosen now, as a saved query keeps it. */
export const planValues = (form: QueryForm): Json[] =>
  form.collect('plan').values.map(({ name, value, styleType }) => ({ name, value, styleType }));
