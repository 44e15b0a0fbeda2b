/*
 * A form control with two faces: without a value it shows a button that generates a password and
 * reports it through onChange, and with one it shows a read-only input and allows copying. It
 * keeps no state, so a generated password appears only when the form hands it back as value.
 */
import { Button, Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { copyText } from '../../platform/clipboard';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { generatePassword } from './password';
import './people.css';

/**
 * All three are optional because the form item around the control passes them in.
 */
interface PasswordRowProps {
  id?: string;
  value?: string;
  onChange?(password: string): void;
}

/** A form's password, which is generated and copied, never typed. It stands in the form alone. */
export function PasswordRow({ id, value, onChange }: PasswordRowProps) {
  const { t } = useTranslation(['pages/changePassword', 'components/tip']);
  const message = useMessage();

  // Copies the bare value, without the translated prefix that the input shows before it. Failures
  // end in a message here, which is why the click handler can drop the promise.
  async function copy(): Promise<void> {
    try {
      await copyText(value);
      message.success(t('components/tip:yifuzhidaojianqieban'));
    } catch (error) {
      console.error('[PasswordRow] the password was not copied:', error);
      message.error(t('components/tip:fuzhishibai'));
    }
  }

  return (
    <div className="yqt-password-row">
      {value ? (
        <Input
          id={id}
          readOnly
          value={`${t('shengchengmimaqianzhui')}${value}`}
          placeholder={t('shengchengmima')}
          aria-label={t('shengchengmima')}
        />
      ) : (
        // Without a name of its own it would have that of the field.
        <Button
          id={id}
          block
          type="primary"
          aria-label={t('shengchengyonghumima')}
          onClick={() => onChange?.(generatePassword())}
        >
          {t('shengchengyonghumima')}
        </Button>
      )}
      <Button type="link" disabled={!value} onClick={() => void copy()}>
        {t('fuzhimima')}
      </Button>
    </div>
  );
}
