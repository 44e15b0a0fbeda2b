import { classes } from '../../../../shell/ui/classes';
import { fieldIcon } from '../../../../shell/ui/data/icons';
import { type AnyField, isMeasureColumn, typeOf } from '../../query/fields';

/** Says whether a field holds dates, numbers or texts, and by its colour whether it is a measure. */
export const FieldTypeIcon = ({ field }: { field: AnyField }) => (
  <span className={classes('yqt-adhoc-type', isMeasureColumn(field) && 'is-measure')} aria-hidden>
    {fieldIcon(typeOf(field))}
  </span>
);
