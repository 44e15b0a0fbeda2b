/*
 * Edits the two scripts of an import and offers chips that insert date tokens into them. The
 * stored text holds machine tokens while the text areas show word tokens: textOf translates on the
 * way in and change on the way out. Typing and inserting a chip share these two functions, so both
 * end up in the same stored form.
 */
import { Form, Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { ETL, type EtlTaskRecord } from '../../../../contracts/jobs';
import { dateToken, withMachineTokens, withWordTokens } from '../../../../kernel/valueTokens';
import { useInsertion } from '../../parts/useInsertion';
import { useTokenWords } from '../../parts/useTokenWords';
import { ValueChips } from '../../parts/ValueChips';

type Scripts = NonNullable<EtlTaskRecord['adv_config']>;

interface AdvancedConfigPanelProps {
  value?: Scripts;
  onChange?(scripts: Scripts): void;
  type: number;
}

const BEFORE = {
  name: 'pre_sql',
  label: 'zhixingrenwuqianshijian',
  hint: 'jiaobenzaiyuanshumozhixing',
} as const;
/**
 * Shown for every type, whereas BEFORE appears for SQL imports alone.
 */
const AFTER = {
  name: 'post_sql',
  label: 'zhixingrenwuhoushijian',
  hint: 'jiaobenzaimubiaoshukuzhixing',
} as const;

/** Scripts that run before and after an import. They may hold dates, which are filled in at the run. */
export function AdvancedConfigPanel({ value = {}, onChange, type }: AdvancedConfigPanelProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const words = useTokenWords();
  // Begins with post_sql because that field is there whatever the type.
  const { fieldProps, insert } = useInsertion<keyof Scripts>('post_sql');
  // Spreads the current value first, so editing one script keeps the other.
  const change = (name: keyof Scripts, text: string) =>
    onChange?.({ ...value, [name]: withMachineTokens(text, words) });
  const textOf = (name: keyof Scripts) => withWordTokens(value[name] ?? '', words);

  return (
    <>
      {(type === ETL.sql ? [BEFORE, AFTER] : [AFTER]).map(({ name, label, hint }) => (
        <Form.Item key={name} label={t(`dataGovernance.${label}`)} extra={t(`dataGovernance.${hint}`)} htmlFor={name}>
          <Input.TextArea
            id={name}
            rows={4}
            value={textOf(name)}
            onChange={({ target }) => change(name, target.value)}
            {...fieldProps(name)}
          />
        </Form.Item>
      ))}
      <Form.Item label={t('dataGovernance.xitongcanshu')}>
        <ValueChips names={Object.values(words.dates)} onChoose={(name) => insert(dateToken(name), textOf, change)} />
      </Form.Item>
    </>
  );
}
