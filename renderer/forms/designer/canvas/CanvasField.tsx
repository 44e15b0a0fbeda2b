/*
 * Draws the fields of a form in the designer by recursion: a container lays out a slot for each
 * child, a slot puts a frame around a body, and the body of a container is again a list of slots.
 * Each slot asks the store whether it is selected or just added, and sends selecting, copying,
 * removing and resizing back as actions with its own path. Slots and bodies are memoized, which
 * works only while paths and fields keep their identity.
 */
import { CopyOutlined, DeleteOutlined, EyeInvisibleOutlined, WarningFilled } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import { type CSSProperties, memo, type ReactNode, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { remarksText } from '../../../shell/core/translations';
import { classes } from '../../../shell/ui/classes';
import { getFieldSpan } from '../../render/field/layout';
import { isRowList } from '../../render/schema/paths';
import { type FieldError, fieldErrors } from '../check';
import { childEntries, containerKeyOf, type FieldPath, isContainer, isSamePath, titleOf } from '../lookups';
import { useBuilderActions, useBuilderStore } from '../store';
import { useDesignerText } from '../texts';
import { SLOT } from './dropTargets';
import { FieldSketch } from './FieldSketch';
import { useColumnResize } from './useColumnResize';
import { useJustAddedHighlight } from './useJustAddedHighlight';

interface CanvasChildrenProps {
  container: FormField;
  /**
   * Keys from the form down to this container. The empty path is the form itself, which has its
   * own text for having no fields.
   */
  path: FieldPath;
  /** Fields in a row. */
  column: number;
}

/** The fields of a container, as slots in which they can be dropped. */
export const CanvasChildren = memo(({ container, path, column }: CanvasChildrenProps) => {
  const { t } = useTranslation('pages/formDesigner');
  // The children of a table are columns: they get a width of their own and an edge to drag, where
  // other fields get a share of the row.
  const isTable = container.widget === 'tableList';
  const fields = childEntries(container);
  return (
    <div
      className={classes('sb-canvas-children', isTable && 'is-table')}
      data-container={JSON.stringify(path)}
      data-table={isTable || undefined}
    >
      {fields.map(([key, field], index) => (
        <CanvasField key={key} id={key} {...{ field, index, column }} parentPath={path} isColumn={isTable} />
      ))}
      {fields.length === 0 && (
        <p className="sb-canvas-empty">{t(path.length ? 'canvas.emptyGroup' : 'canvas.empty')}</p>
      )}
    </div>
  );
});

interface CanvasFieldProps {
  id: string;
  field: FormField;
  index: number;
  /**
   * Must stay the same array between draws, or the memo of this slot and of those below it has no
   * effect.
   */
  parentPath: FieldPath;
  column: number;
  /** It stands beside others in a table. */
  isColumn: boolean;
}

/** Of a group among the columns of a table, in which fields stand below each other. */
const GROUP_WIDTH = 220;

/**
 * Canvas finds this element by its class when a drag begins and takes the title of the dragged
 * field from its aria-label.
 */
const CanvasField = memo(({ id, field, index, parentPath, column, isColumn }: CanvasFieldProps) => {
  const element = useRef<HTMLDivElement>(null);
  // A new array on each draw would reach the body as a changed property, and selecting a group
  // would draw all its fields again.
  const path = useMemo(() => [...parentPath, id], [parentPath, id]);
  // Only a field directly in the form counts, not the first of a group, so that one field at most
  // is the stop while nothing is selected.
  const isFirst = index === 0 && parentPath.length === 0;
  const { setSelectedPath, copyElement, removeElement, clearJustAdded, updateElementProps } = useBuilderActions();
  // Asks for yes or no and not for the path itself: a new selection then concerns only the slot
  // that loses it and the one that gets it.
  const isSelected = useBuilderStore((state) => isSamePath(state.selectedPath, path));
  // The canvas is one stop of the Tab key, from which its keys lead on.
  const isStop = useBuilderStore(({ selectedPath }) => (selectedPath ? isSamePath(selectedPath, path) : isFirst));
  const isJustAdded = useBuilderStore((state) => isSamePath(state.justAddedPath, path));
  useJustAddedHighlight(element, isJustAdded, clearJustAdded);
  // "nearest" moves nothing when the field is already in view. Focus follows only if it was inside
  // the canvas before, so a selection made from elsewhere doesn't take it away from there.
  useEffect(() => {
    if (!isSelected || !element.current) return;
    element.current.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    // The keys go on from the field that they have selected.
    if (element.current.closest('.sb-canvas')?.contains(document.activeElement)) {
      // The scrolling is done above; focus would otherwise scroll once more in the browser's own
      // way.
      element.current.focus({ preventScroll: true });
    }
  }, [isSelected]);
  const isGroup = isContainer(field);
  // A group without a width starts from 220, other fields without one from undefined. A new width
  // is stored in the field itself, under its path.
  const { currentTableWidth, startResize } = useColumnResize(
    field.width ?? (isGroup ? GROUP_WIDTH : undefined),
    (width) => updateElementProps(path, { width }),
  );
  // Lists of rows, and groups without a width, take the whole row of 24 whatever the number of
  // columns. For the rest the column count and the field decide.
  const span = isRowList(field) || (isGroup && !field.width) ? 24 : getFieldSpan(column, field);
  // Outside a table the span becomes a share of the row: 12 of 24 is 50%, 24 is 100%. In a table
  // the span plays no part.
  const style: CSSProperties = isColumn ? { width: currentTableWidth } : { width: `${(span / 24) * 100}%` };

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the designer listens to the keys for all fields
    // biome-ignore lint/a11y/useSemanticElements: a fieldset lays out its content in ways of its own
    <div
      ref={element}
      role="group"
      tabIndex={isStop ? 0 : -1}
      className={SLOT}
      style={style}
      data-parent-path={containerKeyOf(parentPath)}
      data-sort-index={index}
      data-key={id}
      aria-label={titleOf(field, id)}
      aria-current={isSelected || undefined}
      onClick={(event) => {
        // Slots lie within slots and all within the canvas. If the click went on, each outer group
        // would select itself in turn, and the canvas would at last clear the selection.
        event.stopPropagation();
        setSelectedPath(path);
      }}
    >
      <CanvasFieldFrame
        isSelected={isSelected}
        isContainer={isGroup}
        isRow={!isColumn && span === 24}
        errors={fieldErrors(field, id)}
        onCopy={() => copyElement(path)}
        onRemove={() => removeElement(path)}
      >
        <FieldBody field={field} id={id} path={path} column={column} />
      </CanvasFieldFrame>
      {isColumn && (
        // biome-ignore lint/a11y/noStaticElementInteractions: with the keyboard the width is a setting of the column
        // biome-ignore lint/a11y/useKeyWithClickEvents: the same
        <span className="sb-column-edge" onPointerDown={startResize} onClick={(event) => event.stopPropagation()} />
      )}
    </div>
  );
});

interface FrameProps {
  isSelected: boolean;
  isContainer: boolean;
  /**
   * Takes a whole row outside a table; a column of a table is never marked so, even with a span of
   * 24.
   */
  isRow: boolean;
  errors: readonly FieldError[];
  onCopy(): void;
  onRemove(): void;
  children: ReactNode;
}

function CanvasFieldFrame({ isSelected, isContainer: isGroup, isRow, errors, onCopy, onRemove, children }: FrameProps) {
  const text = useDesignerText();
  const frame = classes(
    'sb-field-item',
    isSelected && 'selected',
    isGroup && 'is-container',
    isRow && 'is-row',
    errors.length > 0 && 'has-error',
  );
  // Makes one button of a selected field, its label serving as both tooltip and accessible name.
  // The span around the buttons stops the pointer event, since the canvas would otherwise take the
  // press as the start of a drag.
  const action = (label: string, icon: ReactNode, run: () => void) => (
    <Tooltip title={label}>
      <Button
        type="primary"
        size="small"
        icon={icon}
        aria-label={label}
        tabIndex={-1} // the keys of the canvas do it too
        onClick={(event) => {
          // Otherwise the slot would select its path after the action, even one just removed, and
          // the canvas would then clear the selection.
          event.stopPropagation();
          run();
        }}
      />
    </Tooltip>
  );
  return (
    <div className={frame}>
      {children}
      {errors.length > 0 && (
        <Tooltip title={remarksText(errors.map(({ key, message }) => text(`check.${key}`, message)))}>
          <WarningFilled className="sb-field-warning" />
        </Tooltip>
      )}
      {isSelected && (
        <span className="sb-field-actions" onPointerDown={(event) => event.stopPropagation()}>
          {action(text('copy', 'Copy'), <CopyOutlined />, onCopy)}
          {action(text('delete', 'Delete'), <DeleteOutlined />, onRemove)}
        </span>
      )}
    </div>
  );
}

/**
 * Selection and index are left out on purpose: a change of them redraws the frame but not the
 * body.
 */
type BodyProps = Pick<CanvasFieldProps, 'field' | 'id' | 'column'> & { path: FieldPath };

/** Drawn again only when the field itself has changed. */
const FieldBody = memo(({ field, id, path, column }: BodyProps) => {
  const title = titleOf(field, id);
  // A divider shows its title only when it has one; what titleOf gives for a field without a title
  // doesn't appear on the line.
  if (field.widget === 'divider') {
    return (
      <div className="sb-sketch-divider">
        <span>{field.title && title}</span>
      </div>
    );
  }
  // Compares with true because "required" of a container can also be a list of its children's
  // keys, which must not put a star on the container. A hidden field is still drawn, marked by an
  // icon, so that it can be selected.
  const label = (
    <div className="sb-field-label">
      {field.required === true && <span className="sb-field-required">*</span>}
      <span>{title}</span>
      {typeof field.description === 'string' && field.description && <small>({field.description})</small>}
      {field.hidden === true && <EyeInvisibleOutlined />}
    </div>
  );
  // A container without a column count of its own, or with 0, takes over that of its parent:
  // Number(undefined) is NaN, which falls through to "column".
  if (isContainer(field)) {
    return (
      <>
        {label}
        <CanvasChildren container={field} path={path} column={Number(field.column) || column} />
      </>
    );
  }
  return (
    <div className="sb-field-main">
      {label}
      <div className="sb-field-control">
        <FieldSketch field={field} />
      </div>
    </div>
  );
});
