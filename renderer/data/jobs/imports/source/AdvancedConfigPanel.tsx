import { Form, Input, Tag } from 'antd';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { ETL, type EtlTaskRecord } from '../../../../contracts/jobs';
import { convertValueTokens, dateNames, dateToken } from '../../../../kernel/valueTokens';
import { insertAt } from '../../parts/insertAt';

type Scripts = NonNullable<EtlTaskRecord['adv_config']>;

interface AdvancedConfigPanelProps {
  value?: Scripts;
  onChange?(scripts: Scripts): void;
  type: number;
}

/** Scripts that run before and after an import. They may hold dates, which are filled in at the run. */
export function AdvancedConfigPanel({ value = {}, onChange, type }: AdvancedConfigPanelProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const scripts = [
    ...(type === ETL.sql
      ? [{ name: 'pre_sql' as const, label: 'zhixingrenwuqianshijian', hint: 'jiaobenzaiyuanshumozhixing' }]
      : []),
    { name: 'post_sql' as const, label: 'zhixingrenwuhoushijian', hint: 'jiaobenzaimubiaoshukuzhixing' },
  ];
  const focused = useRef<HTMLTextAreaElement>(null);
  const last = useRef<(typeof scripts)[number]['name']>('post_sql');
  const change = (name: keyof Scripts, text: string) =>
    onChange?.({ ...value, [name]: convertValueTokens(text, 'machine') });
  const shown = (name: keyof Scripts) => convertValueTokens(value[name] ?? '', 'words');

  return (
    <>
      {scripts.map(({ name, label, hint }) => (
        <Form.Item key={name} label={t(`dataGovernance.${label}`)} extra={t(`dataGovernance.${hint}`)} htmlFor={name}>
          <Input.TextArea
            id={name}
            rows={4}
            value={shown(name)}
            onFocus={({ target }) => {
              focused.current = target;
              last.current = name;
            }}
            onChange={({ target }) => change(name, target.value)}
          />
        </Form.Item>
      ))}
      <Form.Item label={t('dataGovernance.xitongcanshu')}>
        <div className="yqt-value-chips">
          {dateNames.map((name) => (
            <Tag key={name}>
              <button
                type="button"
                onClick={() =>
                  insertAt(focused.current, shown(last.current), dateToken(name), (text) => change(last.current, text))
                }
              >
                {name}
              </button>
            </Tag>
          ))}
        </div>
      </Form.Item>
    </>
  );
}
