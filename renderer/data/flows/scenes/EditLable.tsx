/*
 * Shows a name with an edit button and swaps it for an input while it is edited. Leaving the input
 * hands its text to `onChange`, and Enter takes the same path by blurring it. Unchanged or empty
 * text is handed over too, so the owner has to sort that out.
 */
import { EditOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';

interface EditLableProps {
  value: string;
  onChange(text: string): void;
}

/** A name that can be changed where it stands. @public */
export function EditLable({ value, onChange }: EditLableProps) {
  const { t } = useTranslation('pages/sceneList');
  const [isEditing, setEditing] = useState(false);
  if (!isEditing) {
    return (
      <span className="yqt-scene-label">
        <span title={value}>{value}</span>
        <Button
          type="text"
          size="small"
          icon={<EditOutlined />}
          aria-label={t('actions.chongmingming')}
          onClick={() => setEditing(true)}
        />
      </span>
    );
  }
  return (
    <Input
      autoFocus
      size="small"
      defaultValue={value}
      aria-label={t('actions.chongmingming')}
      onFocus={({ target }) => target.setSelectionRange(target.value.length, target.value.length)}
      onPressEnter={({ currentTarget }) => currentTarget.blur()}
      onKeyDown={({ key, nativeEvent }) => {
        // While an input method is composing, Escape belongs to the composition and must not close
        // the input.
        if (key === 'Escape' && !nativeEvent.isComposing) setEditing(false);
      }}
      onBlur={({ target }) => {
        setEditing(false);
        onChange(target.value);
      }}
    />
  );
}
