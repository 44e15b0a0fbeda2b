import type { FieldSchema } from '../../../contracts/flow';
import type { FieldType, Json } from '../../../contracts/widget';

/** What a field gets. It shows the value it is given and keeps none of its own. */
export interface FieldProps<Value = unknown> {
  value: Value | undefined;
  onChange(value: Value): void;
  schema: FieldSchema;
  path: (string | number)[];
  disabled?: boolean;
}
/** What a field may ask of the form around it (a context). */
export interface FieldHost {
  nodeId: number;
  values(): Json; // as they stand now, hidden ones too
  earlier: StepOutput[]; // steps that have run when this one starts; empty: no references in this form
  loadChoices(field: FieldSchema, signal: AbortSignal): Promise<{ options: Option[]; translate: Option[] }>;
  describe(field: FieldSchema): void; // fills the description panel
}
export interface StepOutput {
  id: number;
  num: number;
  title: string;
  icon?: string;
  sample?: unknown;
}
export interface Option {
  label: string;
  value: string | number | boolean;
  /** In a translation: the values that the column can have. */
  options?: Option[];
  /** Of a column of a data sheet. */
  data_type?: FieldType;
}
export interface NodeFormHandle {
  /** Nothing when the form is not valid; it then says what is missing. */
  validate(): Promise<{ params: Json; dynamic_fields: FieldSchema[]; labels: Json } | undefined>;
}
