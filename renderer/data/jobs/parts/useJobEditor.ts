import { Form, type FormInstance } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { type SaveRequest, saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftForm } from '../../../shell/ui/saving/useLeftForm';
import type { Missing } from './JobEditor';

/** How a stored job is read in the shape of the form, and how changed members of that reach the server. */
type StoredJob<Values extends object, Stored> = Pick<
  SaveRequest<Values, Stored>,
  'read' | 'partsOf' | 'write' | 'nameOf' | 'join'
>;

interface JobEditorOptions<Values extends object> {
  /** Names the job, such as "message 7": what was typed for it when the login ended comes back to no other one. */
  place: string;
  /** Until somebody wants to save it, nothing that it lacks is a mistake. */
  isNew: boolean;
  /** What the form starts with; undefined while it is read. */
  initial: Values | undefined;
  firstStep: string;
  missingIn(values: Values): Missing[];
  /** Before a save: brings up to date what follows from other fields. */
  settle?(form: FormInstance<Values>): void;
  /**
   * `keep` saves a job that is stored already, and gives false when a colleague's work in it shall stay. Whoever gives that
   * on, or fails after telling the user why, keeps the form as it is.
   */
  save(values: Values, keep: <Stored>(stored: StoredJob<Values, Stored>) => Promise<boolean>): Promise<unknown>;
  /** Where the page goes; one step back when absent. */
  onLeave?(): void;
  /** The question before changes are lost, where its usual words don't do. */
  unsaved?: Parameters<typeof useUnsavedChanges>[1];
  /** Called after a save instead of leaving. */
  onSaved?(): void;
  /** The page keeps the form after a save: what is typed during it is unsaved then. Elsewhere nothing can be typed. */
  isKept?: boolean;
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
  const [isMarked, setMarked] = useState(!options.isNew);
  const watched = Form.useWatch((values) => values as Values, { form, preserve: true });
  const values = watched && Object.keys(watched).length > 0 ? watched : initial;
  const before = useMemo(() => textOf(initial), [initial]);
  const isUnsure = useLostAnswer(options.place);
  const isChanged = initial !== undefined && (isUnsure || textOf(values) !== before);
  useLeftForm(form as FormInstance, initial && options.place, { isChanged });
  const { leave, release } = useUnsavedChanges(isChanged, options.unsaved);
  const missing = values ? missingIn(values) : [];
  const goBack = options.onLeave ?? (() => void navigate(-1));

  /** What the server had when the form last read or wrote each member. */
  const known = useRef<Values>(undefined);
  async function keep<Stored>(held: Values, stored: StoredJob<Values, Stored>): Promise<boolean> {
    const before = (known.current ?? initial) as Values;
    const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other);
    const members = Object.keys(held) as (keyof Values)[];
    const value = Object.fromEntries(
      members.map((name) => [name, isSame(held[name], before[name]) ? before[name] : held[name]]),
    ) as Values;
    const saved = await saveChanges({ record: options.place, known: before, value, isSame, ...stored });
    if (saved) known.current = saved;
    return saved !== undefined;
  }

  /** Gives whether it is saved; else the user sees what is missing, or has been told why not. */
  async function saveNow(): Promise<boolean> {
    const first = missing.find(({ isHint }) => !isHint);
    if (first) {
      setMarked(true);
      setActive(first.step);
      // Their fields say what is wrong once they show.
      requestAnimationFrame(() => void form.validateFields().catch(() => {}));
      return false;
    }
    options.settle?.(form);
    const saved = form.getFieldsValue(true) as Values;
    try {
      if ((await save(saved, (stored) => keep(saved, stored))) === false) return false;
    } catch {
      return false; // the form keeps what was typed
    }
    // The page may stay: what was typed since is unsaved.
    if (textOf(form.getFieldsValue(true)) === textOf(saved)) release();
    setInitial(saved);
    return true;
  }
  /** The next page may take a moment to come: a second click would make a second job, and go back once more. */
  const isLeaving = useRef(false);
  const [isSaving, trySave] = useSingleRun(async () => {
    if ((isLeaving.current && !isChanged) || !(await saveNow())) return;
    isLeaving.current = !options.onSaved;
    (options.onSaved ?? goBack)();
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
      isMarked,
      isSaving,
      isLocked: isSaving && !options.isKept,
      onSave: () => void trySave(),
      onBack: () => void leave(goBack),
    },
  };
}

/** Fields that were never set and those that are empty again are the same, and a test of a query changes nothing. */
const textOf = (values: unknown) =>
  JSON.stringify(values, (name, value) => (value === '' || name === 'tested' ? undefined : value));
