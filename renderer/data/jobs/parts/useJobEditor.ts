import { Form } from 'antd';
import { useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import type { Missing } from './JobEditor';

interface JobEditorOptions<Values extends object> {
  /** What the form starts with; undefined while it is read. */
  initial: Values | undefined;
  firstStep: string;
  missingIn(values: Values): Missing[];
  /** Gets the values as they were stored before, too. Fails when the server refuses it; the user has been told. */
  save(values: Values, before: Values | undefined): Promise<unknown>;
  /** Where the page goes; one step back when absent. */
  onLeave?(): void;
  /** The question before changes are lost, where its usual words don't do. */
  unsaved?: Parameters<typeof useUnsavedChanges>[1];
  /** Called after a save instead of leaving. */
  onSaved?(): void;
}

/** The form of a job's editor: what it holds, what it lacks, and how it is saved and left. */
export function useJobEditor<Values extends object>(options: JobEditorOptions<Values>) {
  const { firstStep, missingIn, save } = options;
  // Read again after a lost connection, the record doesn't take the place of what was typed.
  const [initial, setInitial] = useState(options.initial);
  if (!initial && options.initial) setInitial(options.initial);
  const navigate = useNavigate();
  const [form] = Form.useForm<Values>();
  const [active, setActive] = useState(firstStep);
  const watched = Form.useWatch((values) => values as Values, { form, preserve: true });
  const values = watched && Object.keys(watched).length > 0 ? watched : initial;
  const before = useMemo(() => textOf(initial), [initial]);
  const isChanged = initial !== undefined && textOf(values) !== before;
  const { leave, release } = useUnsavedChanges(isChanged, options.unsaved);
  const missing = values ? missingIn(values) : [];
  const goBack = options.onLeave ?? (() => void navigate(-1));

  /** Gives whether it is saved; else the user sees what is missing, or has been told why not. */
  async function saveNow(): Promise<boolean> {
    const first = missing.find(({ isHint }) => !isHint);
    if (first) {
      setActive(first.step);
      // Their fields say what is wrong once they show.
      requestAnimationFrame(() => void form.validateFields().catch(() => {}));
      return false;
    }
    const saved = form.getFieldsValue(true) as Values;
    try {
      await save(saved, initial);
    } catch {
      return false; // the form keeps what was typed
    }
    release();
    setInitial(saved); // the page may stay: what is typed from now on is unsaved again
    return true;
  }
  const [isSaving, trySave] = useSingleRun(async () => {
    if (await saveNow()) (options.onSaved ?? goBack)();
  });

  return {
    form,
    values,
    isChanged,
    saveNow,
    editor: {
      form,
      initial,
      active,
      onActivate: setActive,
      missing,
      isSaving,
      onSave: () => void trySave(),
      onBack: () => void leave(goBack),
    },
  };
}

/** Fields that were never set and those that are empty again are the same, and a test of a query changes nothing. */
const textOf = (values: unknown) =>
  JSON.stringify(values, (name, value) => (value === '' || name === 'tested' ? undefined : value));
