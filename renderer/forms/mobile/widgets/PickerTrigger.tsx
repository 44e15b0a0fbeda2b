import { CloseCircleFilled, RightOutlined } from '@ant-design/icons';
import { type ReactNode, useId } from 'react';
import { usePhoneText } from '../usePhoneText';

interface PickerTriggerProps {
  id?: string;
  /** Nothing shows the placeholder. */
  text?: ReactNode;
  placeholder?: ReactNode;
  disabled?: boolean;
  onOpen(): void;
  onClear?(): void;
}

/** What is chosen; a tap opens the picker. */
export function PickerTrigger({ id, text, placeholder, disabled, onOpen, onClear }: PickerTriggerProps) {
  const { t } = usePhoneText();
  const shownId = useId();
  const canClear = Boolean(text && onClear && !disabled);
  return (
    <span className="fm-trigger">
      {/* Its name is the label of the field, so that what is chosen has to be said beside it. */}
      <button
        id={id}
        type="button"
        disabled={disabled}
        aria-haspopup="dialog"
        aria-describedby={shownId}
        onClick={onOpen}
      >
        <span id={shownId} className={text ? undefined : 'fm-placeholder'}>
          {text || placeholder}
        </span>
      </button>
      {canClear ? (
        <button type="button" aria-label={t('clear')} onClick={onClear}>
          <CloseCircleFilled />
        </button>
      ) : (
        <RightOutlined />
      )}
    </span>
  );
}
