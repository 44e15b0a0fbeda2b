import { Form, Input } from 'antd';
import { useCallback, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type Captcha, getCapchaAPI } from '../../../services/account';
import { onBackOnline } from '../../core/networkStatus';
import { useAppStore } from '../../core/store';
import './captcha.css';

/** Asks for a picture code where the login settings want one. */
export function useCaptcha(wanted: boolean) {
  const verification = useAppStore((state) => state.SettingSlice.imageLoginVerification);
  const isOn = wanted && Number(verification ?? 1) > 1;
  const [captcha, setCaptcha] = useState<Captcha>();
  const renew = useCallback(() => {
    if (isOn) getCapchaAPI().then(setCaptcha, () => {});
  }, [isOn]);
  useEffect(() => {
    renew();
    return onBackOnline(renew);
  }, [renew]);
  return {
    image: isOn ? captcha?.image : undefined,
    renew,
    /** What goes with the login. */
    answer: (text: unknown) => (isOn && captcha ? { captcha: text, captcha_key: captcha.key } : {}),
  };
}

/** The field for the picture code; a click on the picture gives another one. */
export function CapCha({ image, onRenew }: { image: string; onRenew(): void }) {
  const { t } = useTranslation('pages/login');
  const form = Form.useFormInstance();
  useEffect(() => {
    if (image) form.setFieldValue('captcha', undefined); // what was typed belongs to the picture before
  }, [form, image]);
  return (
    <div className="yqt-captcha">
      <Form.Item name="captcha" rules={[{ required: true, message: t('qingshuruyanzhengma') }]}>
        <Input placeholder={t('tuxingyanzhengma')} autoComplete="off" />
      </Form.Item>
      <button type="button" onClick={onRenew} title={t('huanyizhang')}>
        <img src={image} alt={t('tuxingyanzhengma')} />
      </button>
    </div>
  );
}
