/*
 * Shows a title as plain text or as a button, and swaps it for an input while it is being edited.
 * One piece of state carries the mode: undefined means reading, a string means editing. Enter and
 * blur both end in `end`, which hands a changed text to the parent, and the parent's next `title`
 * is what is shown.
 */
import { EditOutlined, FormOutlined } from '@ant-design/icons';
import { Input } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';

interface DesignerTitleProps {
  title?: string;
  /** Without it the title can't be changed. */
  onTitleChange?(title: string): void;
}

/** The form's name; a click makes it an input. */
export function DesignerTitle({ title, onTitleChange }: DesignerTitleProps) {
  const { t } = useTranslation('pages/formDesigner');
  const [edited, setEdited] = useState<string>();
  // The draft " Leave " under the title "Leave" is trimmed to the same text, so nothing is
  // reported. A blank draft is dropped likewise.
  const end = () => {
    const next = edited?.trim();
    if (next && next !== title) onTitleChange?.(next);
    setEdited(undefined);
  };
  // An emptied input holds '', so a mere truthiness check would close it while the user is typing.
  if (edited !== undefined) {
    return (
      <Input
        autoFocus
        maxLength={100}
        aria-label={t('header.editTitle')}
        value={edited}
        onChange={({ target }) => setEdited(target.value)}
        onBlur={end}
        onPressEnter={({ nativeEvent }) => nativeEvent.isComposing || end()}
        onKeyDown={({ key }) => key === 'Escape' && setEdited(undefined)}
      />
    );
  }
  const shown = title || t('header.form_designer');
  // An empty title is still a string: it shows the fallback text and can be edited.
  if (!onTitleChange || typeof title !== 'string') {
    return (
      <>
        <FormOutlined /> {shown}
      </>
    );
  }
  return (
    <button type="button" className="sb-title" title={t('header.editTitle')} onClick={() => setEdited(title)}>
      <FormOutlined />
      <span>{shown}</span>
      <EditOutlined />
    </button>
  );
}
