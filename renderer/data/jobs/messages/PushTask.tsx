/*
 * Builds the editor of one message in three steps: name and schedule, sender and recipients,
 * content. The stored message is read, turned into form values by messageForm and held by
 * useJobEditor, which is given save. A first save creates the message; later ones go through keep,
 * which is told how to read the stored state, take it apart and write changes. The data sheet
 * behind the text is read too, so that values left unfilled can be listed as a hint. The page
 * takes channel and id from the address, while PushTask can also be embedded.
 */
import { Form, Input, Select } from 'antd';
import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import type { Id } from '../../../contracts/widget';
import { scheduleText, writeSchedule } from '../../../kernel/schedule';
import { unfilledIn } from '../../../kernel/valueTokens';
import type { TextIn } from '../../../locales/texts';
import { getColmunById } from '../../../services/datasheet';
import { getAvailableExternalConnections } from '../../../services/externalConnection';
import { createPushTask, readPushTask, type SavedTask, updatePushTask } from '../../../services/pushTask';
import { isCalledOff } from '../../../shell/core/failures';
import { listText } from '../../../shell/core/translations';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { ScheduleFields } from '../../../shell/ui/schedule/ScheduleFields';
import { JobEditor } from '../parts/JobEditor';
import { messageStateDot, resultTag } from '../parts/jobColumns';
import { useJobEditor } from '../parts/useJobEditor';
import { getPushTypeName, MAIL } from './channels';
import { EmailListInput } from './EmailListInput';
import { PushContentTrigger } from './PushContent';
import {
  type MessageForm,
  messageChanges,
  messageForm,
  messageJoins,
  missingIn,
  newMessage,
  transformPushTaskFormToApi,
} from './record';
import { UserSelector } from './UserSelector';
import './messages.css';

type Text = TextIn<'pages/datapush', 'task'>;

export interface SavedPushTask {
  id?: Id;
  type: number;
  name: string;
  /**
   * False for the save that created the message, true for later ones, even within the same editor.
   */
  isEdit: boolean;
  response: SavedTask;
}

interface PushTaskProps {
  /** 1 is an e-mail, all else a message of an application. */
  pushType: number;
  /** The message that is changed; absent for a new one. */
  editId?: Id;
  /** A part of another page, which says how the editor is left. */
  embedded?: boolean;
  onSaved?(saved: SavedPushTask): void;
  onDirtyChange?(isDirty: boolean): void;
  /**
   * Asked only when embedded, and preferred to onBack if both are given. With neither, leaving
   * goes one step back in the browser's history.
   */
  onCancel?(): void;
  onBack?(): void;
}

/** The page at /push-task-detail, with the channel and the message in its address. */
export default function PushTaskPage() {
  const [address] = useSearchParams();
  const id = address.get('id') ?? undefined;
  // A missing, zero or non-numeric `type` becomes 3, because `Number` gives 0 or NaN for it.
  const type = Number(address.get('type')) || 3;
  // A new key mounts a fresh editor, as when the address goes from `3 12` to `3 undefined`.
  // Otherwise savedId would still name message 12, and saving the new one would change it.
  return <PushTask key={`${type} ${id}`} pushType={type} editId={id} />;
}

/** Makes or changes a message: to whom it goes, what it says, and when. */
export function PushTask({ pushType, editId, embedded, onSaved, onDirtyChange, ...leaving }: PushTaskProps) {
  const { t } = useTranslation([
    'pages/datapush',
    'pages/dataGovernance',
    'common',
    'components/schedule',
    'components/task',
  ]);
  const message = useMessage();
  const navigate = useNavigate();
  // Tells how the editor was opened, and doesn't change with a first save; save goes by savedId
  // instead.
  const isEdit = editId !== undefined;
  const isMail = pushType === MAIL;
  /** An embedded editor stays after its first save, and then changes what it has made. */
  const savedId = useRef(editId);
  const stored = useLoaded(editId, readPushTask);
  const senders = useLoaded(isMail ? 'mail' : 'office_app', (connection_type) =>
    getAvailableExternalConnections({ connection_type }),
  );
  // Undefined until the stored message has been read. For a new one the memo keeps newMessage from
  // running on each render.
  const initial = useMemo(
    () => (isEdit ? stored.value && messageForm(stored.value) : newMessage()),
    [isEdit, stored.value],
  );

  const { values, isChanged, editor } = useJobEditor<MessageForm>({
    place: `message ${editId ?? `new ${pushType}`}`,
    isNew: editId === undefined,
    initial,
    firstStep: 'basic',
    missingIn: (form) => missingIn(form, pushType, t),
    async save(form, keep) {
      // Read once at the start, so the branch, the notices and onSaved agree on whether the
      // message existed before.
      const own = savedId.current;
      const isKnown = own !== undefined;
      // Stands as the answer if keep ends without calling write, and so preserves the known id.
      let response: SavedTask = { id: own };
      try {
        if (!isKnown) response = await createPushTask(transformPushTaskFormToApi(form, pushType));
        else {
          const isKept = await keep({
            read: () => readPushTask(own),
            partsOf: messageForm,
            async write(changes) {
              // Also kept in the outer variable, because the result of keep serves only as a yes
              // or no, while onSaved needs the answer itself.
              response = await updatePushTask(own, messageChanges(changes));
              return response;
            },
            nameOf: {
              name: t('common:job.name'),
              schedule: t('common:job.schedule'),
              message: t('steps.content'),
              receivers: t('task.pushUser'),
              app: t('task.appName'),
              email_from: t('task.sender'),
              email_to: t('task.recipient'),
              email_cc: t('task.cc'),
              email_bcc: t('task.bcc'),
            },
            join: messageJoins,
          });
          // Ends with neither a success notice nor onSaved, and savedId stays as it was.
          if (!isKept) return false;
        }
      } catch (failure) {
        // A call that was called off gets no notice, but it is thrown on like any other failure,
        // so save doesn't report success.
        if (!isCalledOff(failure)) message.error(t(isKnown ? 'task.updateFailed' : 'task.createFailed'));
        throw failure;
      }
      message.success(t(isKnown ? 'task.pushTaskUpdated' : 'task.pushTaskCreated'));
      // The id may stand at the top or under `data`: `{ data: { id: 12 } }` gives 12. An answer
      // without an id leaves `own` in place.
      savedId.current = response?.id ?? response?.data?.id ?? own;
      onSaved?.({ id: savedId.current, type: pushType, name: form.name, isEdit: isKnown, response });
      return true;
    },
    unsaved: {
      title: t('task.unsavedTitle'),
      content: t('task.unsavedCloseHint'),
      okText: t('task.discard'),
    },
    onLeave: (embedded && (leaving.onCancel ?? leaving.onBack)) || (() => void navigate(-1)),
    onSaved: embedded ? () => {} : undefined,
  });
  // Runs on mounting and when isChanged flips; a new onDirtyChange alone doesn't trigger it.
  // `void` keeps React from taking the callback's result for a cleanup function.
  useEffect(() => void onDirtyChange?.(isChanged), [isChanged]);

  const { title, content, data_sheet } = values?.message ?? {};
  // The sheet serves only the hint here, so a failed read needn't be announced and shows up in
  // hasFailed alone.
  const sheet = useLoaded(data_sheet || undefined, (id) => getColmunById(id, { skipErrorMessage: true }));
  const columns = sheet.value?.columns?.map(({ o_name }) => o_name) ?? [];
  // While the sheet loads, `columns` is empty, and a check would compare the text with no columns
  // at all, so it waits. Having no sheet or a failed read counts as settled.
  const isRead = !data_sheet || sheet.value || sheet.hasFailed;
  // The space keeps the end of the title and the start of the content from running together into
  // one token.
  const unfilled = isRead ? unfilledIn(`${title ?? ''} ${content ?? ''}`, columns) : [];
  // The set names a value once, even if title and content both use it.
  const unfilledText = t('missing.values', { names: listText([...new Set(unfilled)]) });

  const senderOptions = senders.value?.map(({ id, name }) => ({ value: id, label: name }));
  // `required` only marks the label; with no rules given, the field itself rejects nothing.
  const mailField = (name: 'email_to' | 'email_cc' | 'email_bcc', label: Text, placeholder: Text) => (
    <Form.Item name={name} label={t(`task.${label}`)} required={name === 'email_to'}>
      <EmailListInput placeholder={t(`task.${placeholder}`)} />
    </Form.Item>
  );
  const target = (
    <>
      <h3>{t('task.builtinApp')}</h3>
      <Form.Item
        name={isMail ? 'email_from' : 'app'}
        label={t(isMail ? 'task.sender' : 'task.appName')}
        rules={[{ required: true, message: t(isMail ? 'missing.sender' : 'missing.application') }]}
      >
        <Select loading={senders.loading} showSearch={{ optionFilterProp: 'label' }} options={senderOptions} />
      </Form.Item>
      <h3>{t('task.recipient')}</h3>
      {isMail ? (
        <>
          {mailField('email_to', 'recipient', 'pleaseEnterRecipientEmail')}
          {mailField('email_cc', 'cc', 'pleaseEnterCCEmail')}
          {mailField('email_bcc', 'bcc', 'pleaseEnterBCCEmail')}
        </>
      ) : (
        <Form.Item name="receivers" label={t('task.pushUser')} required>
          <UserSelector />
        </Form.Item>
      )}
    </>
  );

  // `missing` must follow the spread of `editor`, whose list it replaces with one that has the
  // hint added. Status and last result appear only once a stored message has been read.
  return (
    <JobEditor
      title={getPushTypeName(pushType, t)}
      facts={stored.value?.name}
      steps={[
        {
          key: 'basic',
          title: t('steps.basic'),
          hint: t('hints.basic'),
          content: (
            <>
              <Form.Item
                name="name"
                label={t('common:job.name')}
                rules={[{ required: true, whitespace: true, message: t('missing.name') }]}
              >
                <Input maxLength={100} />
              </Form.Item>
              <Form.Item name="schedule" label={t('common:job.schedule')}>
                <ScheduleFields />
              </Form.Item>
            </>
          ),
        },
        { key: 'strategy', title: t('task.pushObject'), hint: t('hints.strategy'), content: target },
        {
          key: 'content',
          title: t('steps.content'),
          hint: t('hints.content'),
          content: (
            <Form.Item name="message" label={t('steps.content')} required>
              <PushContentTrigger />
            </Form.Item>
          ),
        },
      ]}
      summary={[
        {
          key: 'schedule',
          label: t('common:job.schedule'),
          value: values && scheduleText(writeSchedule(values.schedule), t, 'summary'),
        },
        ...(stored.value
          ? [
              { key: 'status', label: t('common:job.status'), value: messageStateDot(stored.value.status, t) },
              { key: 'result', label: t('common:job.lastResult'), value: resultTag(stored.value.last_result, t) },
            ]
          : []),
      ]}
      problem={stored.hasFailed && <LoadFailed onRetry={stored.reload} />}
      {...editor}
      missing={
        unfilled.length ? [...editor.missing, { step: 'content', text: unfilledText, isHint: true }] : editor.missing
      }
    />
  );
}
