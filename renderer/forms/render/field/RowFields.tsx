import { memo, type ReactNode } from 'react';
import type { ListWidgetProps } from '../registry';

interface RowProps extends Pick<ListWidgetProps, 'renderCore' | 'schema' | 'rootPath'> {
  position: number;
}

const isSameRow = (one: RowProps, other: RowProps) =>
  one.schema.items === other.schema.items &&
  one.position === other.position &&
  one.rootPath.join() === other.rootPath.join();

/** The fields of one row. They draw themselves again, so that the row does so only when it moves. */
export const RowFields = memo(
  ({ renderCore, schema, rootPath, position }: RowProps): ReactNode => (
    <div className="fr-fields">{renderCore({ schema, parentPath: [position], rootPath: [...rootPath, position] })}</div>
  ),
  (one, other) =>
    one.schema === other.schema && one.position === other.position && one.rootPath.join() === other.rootPath.join(),
);

/** The same as cells of a table, for the columns whose names are given, one a line. */
export const RowCells = memo(
  ({ renderCore, schema, rootPath, position, names }: RowProps & { names: string }): ReactNode =>
    names.split('\n').map((name) => {
      const column = { properties: { [name]: schema.items!.properties![name]! } };
      return (
        <td key={name}>{renderCore({ schema: column, parentPath: [position], rootPath: [...rootPath, position] })}</td>
      );
    }),
  (one, other) => isSameRow(one, other) && one.names === other.names,
);
