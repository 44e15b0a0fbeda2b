import { PictureOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ChangeEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { serverAddress } from '../../shell/core/serverAddress';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { PICTURE_TYPES, readPicture } from './picture';

interface PictureFieldProps {
  label: string;
  /** A source for an <img>. */
  value?: string | null;
  /** Gets a data URL, or null when the picture is taken away. */
  onChange?(picture: string | null): void;
  hint?: string;
  disabled?: boolean;
  /** The width and height that a picture must have, and what is said of a smaller one. */
  least?: { size: number; message: string };
}

/** A picture of the settings: shown, replaced and taken away. */
export function PictureField({ label, value, onChange, hint, disabled, least }: PictureFieldProps) {
  const { t } = useTranslation(['pages/settings', 'common']);
  const message = useMessage();
  const input = useRef<HTMLInputElement>(null);

  async function choose({ target }: ChangeEvent<HTMLInputElement>): Promise<void> {
    const [file] = target.files ?? [];
    target.value = ''; // the same file can be chosen again
    if (!file) return;
    const picture = await readPicture(file, least?.size);
    if ('data' in picture) return onChange?.(picture.data);
    const isSmall = picture.refusal === 'small' && least;
    message.error(isSmall ? least.message : t(`picture.${picture.refusal}`));
  }

  return (
    <div className="yqt-picture-field">
      <span>{value ? <img src={serverAddress(value)} alt={label} /> : <PictureOutlined />}</span>
      <div>
        <input
          ref={input}
          type="file"
          hidden
          aria-label={label}
          accept={PICTURE_TYPES.join()}
          onChange={(event) => void choose(event)}
        />
        <Button disabled={disabled} onClick={() => input.current?.click()}>
          {t(value ? 'picture.replace' : 'picture.choose')}
        </Button>
        {value && (
          <Button type="link" danger disabled={disabled} onClick={() => onChange?.(null)}>
            {t('picture.remove')}
          </Button>
        )}
        {hint && <p>{hint}</p>}
      </div>
    </div>
  );
}
