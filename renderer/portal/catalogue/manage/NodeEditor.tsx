/*
 * Edits the selected node in a form and saves it by handing both the last known and the new values
 * to saveChanges. A folder's first values come straight from the tree node, while an entry is
 * loaded in detail before its form appears. Both end in one generic form component that gets its
 * reading, converting and writing functions as props. That component follows newer data as long as
 * there are no unsaved changes.
 */
import { Button, Form, Skeleton } from 'antd';
import isEqual from 'lodash/isEqual';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { type Join, joinLists } from '../../../kernel/join';
import {
  getPortalDetail,
  getPortalFolderTree,
  type LinkParameter,
  type PortalFolder,
  updateFolder,
  updatePortal,
} from '../../../services/portal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { StyledDynamicForm } from '../../../shell/ui/form/StyledDynamicForm';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { type SaveRequest, saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftForm } from '../../../shell/ui/saving/useLeftForm';
import { entryFields, type FolderForm, folderFields } from './fields';
import type { Published } from './published';
import { type EntryForm, formOfEntry, kindOfEntry, storedParts } from './records';

/**
 * Picks just these three fields and fills the gaps, so that a missing note and an empty one
 * compare as equal. It serves both the first values and what is read again from the server.
 */
const folderForm = ({ name, note, default_expand }: FolderForm): Required<FolderForm> => ({
  ...{ name, note: note ?? '', default_expand: default_expand ?? true },
});

/**
 * Searches depth first and gives undefined if there is no such folder. Ids are compared as text,
 * so 30 and '30' match.
 */
function findFolder(folder: PortalFolder, id: Id): PortalFolder | undefined {
  if (String(folder.id) === String(id)) return folder;
  for (const sub of folder.subs ?? []) {
    const found = findFolder(sub, id);
    if (found) return found;
  }
  return undefined;
}

/**
 * Fetches the whole tree to get at one folder; the result is undefined if that has been deleted
 * meanwhile.
 */
const readFolder = async (id: Id) => findFolder(await getPortalFolderTree({ manage: 1 }), id);

/**
 * Rows have no id, so the name serves as the key by which two versions of the list are matched.
 * The cast admits entries without a list.
 */
const joinParameters = joinLists<LinkParameter>({
  keyOf: ({ name }) => name,
  nameOf: ({ name }) => name,
}) as Join<LinkParameter[] | undefined>;

interface NodeEditorProps {
  node: ResourceNode;
  published: Published;
  canEdit: boolean;
  onSaved(): unknown;
}

/** The form beside the tree: a folder, an entry or a home page. */
export function NodeEditor({ node, published, canEdit, onSaved }: NodeEditorProps) {
  const { t } = useTranslation('pages/dataPortalManagement');
  const id = node.id!;
  if (isFolder(node)) {
    return (
      <Editor
        {...{ canEdit, onSaved }}
        first={folderForm({ ...node, name: node.title } as Parameters<typeof folderForm>[0])}
        fields={folderFields(t)}
        recordOf={(form: FolderForm) => form}
        record={`folder of the portal ${id}`}
        read={() => readFolder(id)}
        partsOf={folderForm}
        write={(params) => updateFolder({ id, params })}
        nameOf={{ name: t('mingcheng'), default_expand: t('moren'), note: t('miaoshuxinxi') }}
      />
    );
  }
  return <EntryEditor {...{ id, published, canEdit, onSaved }} />;
}

/** Lists of entries may have only their names. */
const readEntry = (id: Id) => getPortalDetail({ id, manage: 1 });

function EntryEditor({ id, published, canEdit, onSaved }: Omit<NodeEditorProps, 'node'> & { id: Id }) {
  const { t } = useTranslation('pages/dataPortalManagement');
  const { value: entry, hasFailed, reload } = useLoaded(id, readEntry);
  // Asked before the missing entry, or a first load that fails would look like one that is still
  // running.
  if (hasFailed) return <LoadFailed onRetry={reload} />;
  if (!entry) return <Skeleton active />;
  const kind = kindOfEntry(entry);
  // Known, typed and freshly read values all pass through this one conversion, so differences
  // between them come from the content and not from the format.
  const recordOf = (form: EntryForm) => storedParts(form, kind, published.records);
  return (
    <Editor
      {...{ canEdit, recordOf }}
      onSaved={() => Promise.all([reload(), onSaved()])}
      first={formOfEntry(entry)}
      fields={entryFields(t, {
        ...{ kind, published, type: kind === 'homepage' ? undefined : (entry.type ?? 1) },
        names: { pc: entry.pc_name, mobile: entry.mobile_name },
      })}
      record={`entry of the portal ${id}`}
      read={() => readEntry(id)}
      partsOf={(latest) => recordOf(formOfEntry(latest))}
      write={({ page, ...params }) => updatePortal({ id, params: { ...params, ...page } })}
      nameOf={{
        name: t('mingcheng'),
        note: t('miaoshuxinxi'),
        page: t('neirong'),
        pc_src: t(kind === 'link' ? 'lianjie' : 'neirong'),
        pc_show: t('terminals.pc'),
        mobile_show: t('terminals.mobile'),
        parameter_passing_enabled: t('chuandicanshu'),
        link_parameters: t('canshu'),
      }}
      join={{ link_parameters: joinParameters }}
    />
  );
}

/**
 * Values is what the form holds, Value what is compared and written, and Stored what reading
 * gives. For a folder the first two are alike; for an entry they differ.
 */
interface EditorProps<Values extends object, Value extends object, Stored>
  extends Pick<SaveRequest<Value, Stored>, 'record' | 'read' | 'partsOf' | 'write' | 'nameOf' | 'join'> {
  /**
   * NoInfer leaves it to the other props to settle Values, and the fields are then checked against
   * that.
   */
  fields: SettingsField<NoInfer<Values>>[];
  /** What the form holds at first. */
  first: Values;
  canEdit: boolean;
  recordOf(form: Values): Value;
  onSaved(): unknown;
}

function Editor<Values extends object, Value extends object, Stored>(props: EditorProps<Values, Value, Stored>) {
  // What remains in stored goes on to saveChanges as it is.
  const { fields, first, canEdit, recordOf, onSaved, ...stored } = props;
  const { t } = useTranslation(['pages/dataPortalManagement', 'common']);
  const message = useMessage();
  const [form] = Form.useForm();
  // The values that count as saved. Typing is measured against them, and they are the base for the
  // next save.
  const known = useRef(first);
  const [isTyped, setTyped] = useState(false);
  const isUnsure = useLostAnswer(stored.record);
  // A record whose last answer was lost counts as changed although nobody has typed. That enables
  // the save button and stops the form from following newer data.
  const isChanged = isTyped || isUnsure;
  const { release } = useUnsavedChanges(isChanged);
  // The argument true also brings values of fields that aren't shown at the moment. The known
  // values lie beneath, so nothing without a field gets lost.
  const edited = (): Values => ({ ...known.current, ...form.getFieldsValue(true) });

  // What a colleague has changed meanwhile shows, unless somebody types here.
  const content = JSON.stringify(first);
  // An effect event sees the latest first and isChanged without being run again by them; only new
  // content runs it. The text form matters because first is a new object on each render of the
  // parent.
  const follow = useEffectEvent(() => {
    if (isChanged) return;
    // Both have to move together: if only the form followed, the newer data would look like
    // something typed.
    known.current = first;
    form.setFieldsValue(first);
  });
  useEffect(() => follow(), [content]);
  useLeftForm(form, canEdit && stored.record, { isChanged, onLeft: () => setTyped(true) });

  const [busy, save] = useSingleRun(async () => {
    // Taken before the request, since the form stays open for typing while it runs.
    const values = edited();
    try {
      const saved = await saveChanges({ ...stored, known: recordOf(known.current), value: recordOf(values) });
      // Without a save the known values and the unsaved mark stay as they were, just as after an
      // error.
      if (!saved) return;
    } catch (error) {
      return console.error('保存失败:', error); // the user has been told
    }
    known.current = values;
    // If 'A' is saved and somebody has typed 'AB' by the time the answer comes, the form still
    // counts as changed, and the hold on unsaved changes isn't released.
    const isTypedSince = !isEqual(edited(), values);
    setTyped(isTypedSince);
    if (!isTypedSince) release();
    message.success(t('common:baocunchenggong'));
    // Comes last, when the known values are up to date already, so the reloaded data meets a form
    // that is settled unless somebody went on typing.
    await onSaved();
  });
  return (
    <Form
      form={form}
      className="yqt-portal-editor"
      initialValues={first}
      disabled={!canEdit}
      onValuesChange={() => setTyped(!isEqual(edited(), known.current))}
      onFinish={() => void save()}
    >
      <StyledDynamicForm form={form} fields={fields} layout="vertical" />
      {canEdit && (
        <Button type="primary" htmlType="submit" loading={busy} disabled={!isChanged}>
          {t('common:baocun')}
        </Button>
      )}
    </Form>
  );
}
