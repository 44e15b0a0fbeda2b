import type { FormItem } from '../form/QueryForm';

/** What shows the value of one parameter. */
export interface Control {
  show(item: FormItem): void;
  focus(): void;
  destroy(): void;
}

/** What a control tells of its reader. */
export interface Reader {
  choose(value: unknown): void;
  /** A list opens. */
  open(): void;
  isPhone: boolean;
}

export type CreateControl = (place: HTMLElement, item: FormItem, reader: Reader) => Control;

/** What a list of single choices shows. Some have an entry for "all", whose value is empty. */
export const singleValue = ({ options, value }: FormItem): unknown =>
  value === '' && !options.some((option) => option.value === '') ? undefined : value;
