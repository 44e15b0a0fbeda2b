/*
 * Shows a dialog with a text input and asks the server, after a pause in typing, which records
 * already hold that text. The trimmed text drives an effect that sends the delayed request. The
 * answer is kept with the text it belongs to, and comparing that text with the present one decides
 * what the dialog shows.
 */
import { CheckCircleFilled } from '@ant-design/icons';
import { Alert, Input, Spin, Typography } from 'antd';
import { useEffect, useState } from 'react';
import type { Id } from '../../../contracts/widget';
import type { TextKey } from '../../../locales/texts';
import { checkDuplicateAPI } from '../../../services/form';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useFormText } from '../context';

export interface DuplicateCheckProps {
  open: boolean;
  onClose(): void;
  /** With the text that was checked. */
  onConfirm(text: unknown): void;
  initialValue?: string;
  /** The key of the field. */
  field: string;
  fieldTitle?: string;
  formId: Id;
  /** The record that is being edited. */
  excludeId?: Id;
  shareUid?: string;
  rootSchema?: unknown;
  checkApi?: typeof checkDuplicateAPI;
  /** Texts of the page; others are the form's own. */
  locale: Readonly<Record<string, string>>;
}

type Answer = Awaited<ReturnType<typeof checkDuplicateAPI>>;

/** So long a pause ends a word. */
const PAUSE_MS = 250;

/** Shows which records hold a text already, as it is typed. */
export function DuplicateCheckDialog(props: DuplicateCheckProps) {
  const { open, onClose, onConfirm, initialValue = '', field, fieldTitle, formId, excludeId, shareUid, locale } = props;
  const { checkApi = checkDuplicateAPI } = props;
  const t = useFormText();
  const textOf = (key: TextKey<'components/formRender'>) => locale[key] ?? t(key);
  // `initialValue` counts only at the first render, so the dialog has to be mounted anew to start
  // from another text.
  const [text, setText] = useState(initialValue);
  const [found, setFound] = useState<{ text: string; answer?: Answer }>();
  const wanted = text.trim();

  // Each new text clears the waiting timer and aborts the request under way. If 'a' and 'ab' are
  // typed within 250 ms, only 'ab' is sent; blank text sends nothing.
  useEffect(() => {
    if (!wanted) return undefined;
    const request = new AbortController();
    const timer = setTimeout(async () => {
      const query = { field, value: wanted, exclude_id: excludeId, share_uid: shareUid };
      const settings = { signal: request.signal, skipErrorMessage: true };
      // A failure becomes an undefined answer, so that it is still recorded for this text;
      // otherwise the spinner would never give way to the error.
      const answer = await checkApi(formId, query, settings).catch(() => undefined);
      // An aborted request may end in the `catch` as well, and must not be recorded for a text
      // that is gone.
      if (!request.signal.aborted) setFound({ text: wanted, answer });
    }, PAUSE_MS);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [wanted, field, formId, excludeId, shareUid, checkApi]);

  // After 'A1' is changed to 'A12' the old answer no longer counts, and the spinner shows until
  // 'A12' is answered.
  const isCurrent = found?.text === wanted;
  const results = (isCurrent && found.answer?.results) || [];
  const state = () => {
    if (!wanted) return null;
    if (!isCurrent) return <Spin size="small" />;
    if (!found.answer) return <Alert type="error" showIcon title={textOf('unique_failed')} />;
    if (!found.answer.duplicate) {
      return (
        <Typography.Text type="success">
          <CheckCircleFilled /> {textOf('unique_free')}
        </Typography.Text>
      );
    }
    return <Alert type="warning" showIcon title={textOf('unique_taken')} />;
  };
  return (
    <BasicModal
      open={open}
      title={`${textOf('unique_check')}${fieldTitle ? ` · ${fieldTitle}` : ''}`}
      onCancel={onClose}
      onOk={() => {
        // Hands over the text without outer spaces. The answer is not asked for here: a taken or
        // unchecked text can be confirmed too.
        onConfirm(wanted);
        onClose();
      }}
    >
      <div className="fr-unique">
        <Input
          autoFocus
          allowClear
          value={text}
          aria-label={fieldTitle ?? textOf('unique_check')}
          onChange={({ target }) => setText(target.value)}
        />
        {state()}
        {results.length > 0 && (
          <ul>
            {results.map(({ id, value }) => (
              <li key={id}>
                <span>{String(value)}</span>
                <small>#{id}</small>
              </li>
            ))}
          </ul>
        )}
      </div>
    </BasicModal>
  );
}
