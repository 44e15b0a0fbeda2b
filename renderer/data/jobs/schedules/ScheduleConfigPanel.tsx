/*
 * Edits an ordered list of tasks and the interval between them, as a controlled input: the
 * sequence comes in through `value`, and each edit hands a whole new sequence to `onChange`. The
 * only state kept here is one random key per row, because a row without a task has nothing else to
 * be known by. Adding, removing, moving and choosing all go through `change`, which updates keys
 * and tasks together so that they stay aligned by position. Editing the interval bypasses it,
 * since no row moves.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Select, Tooltip } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { TaskSequence } from '../../../contracts/jobs';
import type { Id } from '../../../contracts/widget';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { SortableRows } from '../../../shell/ui/list/SortableRows';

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

/**
 * One shared object serves as the default, so it must not be mutated. Edits here build new objects
 * and arrays instead.
 */
const NOTHING: Sequence = { order: [], interval: 0 };

/** What a row is known by while it is dragged; its task may not be chosen yet. */
const newKey = () => crypto.randomUUID();

/** The imports of a schedule in the order in which they run. */
export function ScheduleConfigPanel({ value = NOTHING, onChange, tasks }: ScheduleConfigPanelProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const { order, interval } = value;
  const [keys, setKeys] = useState(() => order.map(newKey));
  // Keys are made anew when the owner hands in a sequence of another length, such as a record that
  // has just loaded. React then renders again before it shows anything, so the undefined keys of
  // this pass are never seen. A new sequence of equal length keeps the old keys.
  if (keys.length !== order.length) setKeys(order.map(newKey));
  const rows = order.map((task, place) => ({ key: keys[place]!, task }));
  // Takes the rows after an edit and splits them again into keys, kept here, and tasks, sent to
  // the owner. Moving the second of two rows up swaps both lists alike, so each row keeps its key.
  const change = (next: typeof rows) => {
    setKeys(next.map(({ key }) => key));
    onChange?.({ ...value, order: next.map(({ task }) => task) });
  };

  return (
    <div className="yqt-sequence">
      <SortableRows
        rows={rows}
        keyOf={({ key }) => key}
        nameOf={({ task }) =>
          String(tasks?.find(({ value: id }) => id === task)?.label ?? task ?? t('dataGovernance.qingxuanzerenwu'))
        }
        onChange={change}
      >
        {({ key, task }, place) => (
          <ScheduledTask
            place={place}
            task={task}
            // Each task runs once.
            tasks={tasks?.filter(({ value: id }) => id === task || !order.includes(id))}
            onChange={(next) => change(rows.with(place, { key, task: next }))}
            onRemove={() => change(rows.toSpliced(place, 1))}
          />
        )}
      </SortableRows>
      <Button
        type="dashed"
        icon={<PlusOutlined />}
        onClick={() => change([...rows, { key: newKey(), task: undefined }])}
      >
        {t('dataGovernance.tianjiarenwu')}
      </Button>
      <span className="yqt-sequence-interval">
        {t('dataGovernance.renwujiange')}
        <NumberInput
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

interface ScheduledTaskProps {
  place: number;
  task?: Id;
  tasks: readonly TaskOption[] | undefined;
  onChange(task: Id): void;
  onRemove(): void;
}

function ScheduledTask({ place, task, tasks, onChange, onRemove }: ScheduledTaskProps) {
  const { t } = useTranslation('pages/dataGovernance');
  // While the tasks are still being read nothing counts as gone, so a stored task isn't marked as
  // an error too early. With 4722 stored and only 3 on offer, 4722 gets a disabled option of its
  // own, which gives the select a label to show.
  const isGone = task !== undefined && tasks && !tasks.some(({ value }) => value === task);
  const remove = t('dataGovernance.shanchu');
  return (
    <>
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
      <Tooltip title={remove}>
        <Button type="text" danger icon={<DeleteOutlined />} aria-label={remove} onClick={onRemove} />
      </Tooltip>
    </>
  );
}
