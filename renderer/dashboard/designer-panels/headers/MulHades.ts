import type { HeaderEntry, HeaderField } from '../../records/headerTree';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { FieldGroups } from './FieldGroups';
import type { HeaderColumn, ReadTree } from './HeaderTreeView';

interface HeaderChange {
  key: string;
  value: HeaderEntry[];
  columns: HeaderColumn[];
}

/** The headers of a table: in groups, under names of the author's, and shown or not. @public */
export class MulHades extends FieldGroups<HeaderEntry, HeaderChange> {
  constructor(item: SchemaItem, context: PanelContext, form?: Form) {
    super(item, context, form, true);
  }

  /** The stored header of a field, or false. @public */
  isheads({ uuid }: Pick<HeaderField, 'uuid'>): HeaderEntry | false {
    return this.option.default?.find(({ id }) => id === uuid) ?? false;
  }

  protected changeOf({ list, columns }: ReadTree): HeaderChange {
    return { key: this.option.key, value: list, columns };
  }
}
