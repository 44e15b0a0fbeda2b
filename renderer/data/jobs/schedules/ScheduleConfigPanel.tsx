import { DeleteOutlined, HolderOutlined, PlusOutlined } from '@ant-design/icons';
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { Button, InputNumber, Select, Tooltip } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { TaskSequence } from '../../../contracts/jobs';
import type { Id } from '../../../contracts/widget';

/** A row may have no task yet. */
type Sequence = Omit<TaskSequence, 'order'> & { order: (Id | undefined)[] };

export interface TaskOption {
  value: Id;
  label: string;
}

interface ScheduleConfigPanelProps {
  value?: Sequence;
  onChange?(sequence: Sequence): void;
  /** Undefined while they are read. */
  tasks: readonly TaskOption[] | undefined;
}

const NOTHING: Sequence = { order: [], interval: 0 };
let lastRow = 0;
const newRow = () => {
  lastRow += 1;
  return lastRow;
};

/** The imports of a schedule in the order in which they run. */
export function ScheduleConfigPanel({ value = NOTHING, onChange, tasks }: ScheduleConfigPanelProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const { order, interval } = value;
  // What a row is known by while it is dragged; its task may not be chosen yet.
  const [rows, setRows] = useState(() => order.map(newRow));
  if (rows.length !== order.length) setRows(order.map(newRow));
  const sensors = useSensors(
    useSensor(PointerSensor),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const change = (next: (Id | undefined)[], ids: number[]) => {
    setRows(ids);
    onChange?.({ ...value, order: next });
  };

  function drop({ active, over }: DragEndEvent): void {
    const from = rows.indexOf(Number(active.id));
    const to = over ? rows.indexOf(Number(over.id)) : -1;
    if (from >= 0 && to >= 0 && from !== to) change(arrayMove(order, from, to), arrayMove(rows, from, to));
  }

  return (
    <div className="yqt-sequence">
      <DndContext sensors={sensors} collisionDetection={closestCenter} onDragEnd={drop}>
        <SortableContext items={rows} strategy={verticalListSortingStrategy}>
          <ol>
            {rows.map((row, place) => (
              <SortableScheduleTask
                key={row}
                row={row}
                place={place}
                task={order[place]}
                // Each task runs once.
                tasks={tasks?.filter(({ value: id }) => id === order[place] || !order.includes(id))}
                onChange={(task) => change(order.with(place, task), rows)}
                onRemove={() => change(order.toSpliced(place, 1), rows.toSpliced(place, 1))}
              />
            ))}
          </ol>
        </SortableContext>
      </DndContext>
      <Button type="dashed" icon={<PlusOutlined />} onClick={() => change([...order, undefined], [...rows, newRow()])}>
        {t('dataGovernance.tianjiarenwu')}
      </Button>
      <span className="yqt-sequence-interval">
        {t('dataGovernance.renwujiange')}
        <InputNumber
          min={0}
          precision={0}
          aria-label={t('dataGovernance.renwujiange')}
          value={interval}
          onChange={(next) => onChange?.({ ...value, interval: next ?? 0 })}
        />
        {t('dataGovernance.fenzhong')}
      </span>
    </div>
  );
}

interface SortableScheduleTaskProps {
  row: number;
  place: number;
  task?: Id;
  tasks: readonly TaskOption[] | undefined;
  onChange(task: Id): void;
  onRemove(): void;
}

function SortableScheduleTask({ row, place, task, tasks, onChange, onRemove }: SortableScheduleTaskProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const { attributes, listeners, setNodeRef, transform, transition, isDragging } = useSortable({ id: row });
  const isGone = task !== undefined && tasks && !tasks.some(({ value }) => value === task);
  const drag = t('dataGovernance.tuodongpaixu');
  const remove = t('dataGovernance.shanchu');
  return (
    <li
      ref={setNodeRef}
      data-dragging={isDragging || undefined}
      style={{ transform: transform ? `translate3d(0, ${transform.y}px, 0)` : undefined, transition }}
    >
      <span>{place + 1}</span>
      <Select
        showSearch={{ optionFilterProp: 'label' }}
        status={isGone ? 'error' : undefined}
        placeholder={t('dataGovernance.qingxuanzerenwu')}
        aria-label={`${t('dataGovernance.qingxuanzerenwu')} ${place + 1}`}
        value={task}
        loading={!tasks}
        options={[
          ...(isGone ? [{ value: task, label: t('dataGovernance.yishixiao', { name: task }), disabled: true }] : []),
          ...(tasks ?? []),
        ]}
        onChange={onChange}
      />
      <Tooltip title={drag}>
        <Button type="text" icon={<HolderOutlined />} aria-label={drag} {...attributes} {...listeners} />
      </Tooltip>
      <Tooltip title={remove}>
        <Button type="text" danger icon={<DeleteOutlined />} aria-label={remove} onClick={onRemove} />
      </Tooltip>
    </li>
  );
}
