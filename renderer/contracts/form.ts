/** Saved records only. Unknown keys survive reading and saving. */
import type { Id, Json } from './widget';
export interface FormField {
  // the other settings: renderer/forms/render/schema
  type?: 'string' | 'number' | 'boolean' | 'array' | 'object' | 'range' | 'void';
  widget?: string;
  title?: string;
  props?: Json;
  /**
   * A single rule may stand without an array, so readers have to handle both shapes.
   */
  reactions?: ReactionRule | ReactionRule[];
  properties?: Record<string, FormField>;
  items?: FormField;
  /**
   * A misspelt key still compiles because of this signature, and an undeclared one reads as
   * `unknown` until it is narrowed.
   */
  [key: string]: unknown;
}
export interface FormSchema extends FormField {
  /**
   * Required here, optional in a field: a form without fields still carries an empty object.
   */
  properties: Record<string, FormField>;
  'x-form-extensions'?: Json;
}
export interface ReactionRule {
  dependencies?: { source: string; property: 'value'; name: string }[];
  /**
   * Either part may be absent, as may `otherwise` as a whole.
   */
  fulfill?: { state?: Json; run?: string };
  otherwise?: { state?: Json; run?: string };
}
export interface FileEntry {
  url: string;
  name: string;
  type: string;
  size?: number;
}
export interface FormRecord {
  id: Id;
  form_id: Id;
  data: Json;
  create_time: string;
  update_time: string;
  can_approve?: boolean;
  [key: string]: unknown;
}
