/**
 * A part of the client, or a rule in it: what goes in, and what a user would see of it or a server would get. Inputs are
 * plain records, made by the earlier state for both.
 */
export interface Comparison<Input> {
  /** What there is of its kind, such as all chart types. Each gets inputs of its own. */
  names?: () => readonly string[];
  /** How many inputs each name gets. */
  times: number;
  input(name: string): Input;
  output(input: Input, name: string): unknown;
}

/** Lets the compiler know the input of each. */
export const comparison = <Input>(own: Comparison<Input>) => own as Comparison<unknown>;
