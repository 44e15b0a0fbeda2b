import { DownOutlined, UpOutlined } from '@ant-design/icons';
import { Button, Form } from 'antd';
import { memo, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useElementSize } from '../hooks/useElementSize';
import { FormField } from './FormField';
import { toFormValues, toQueryValues } from './filterValues';
import type { QueryCondition } from './queryCondition';
import './list.css';

export interface ListFilterBarProps {
  queryConditions: QueryCondition[];
  /** What the fields begin with, as query parameters; the list's first request carries them. A reset empties the fields. */
  initialValues?: Record<string, unknown>;
  /** Gets the values as query parameters. */
  onQuery(values: Record<string, unknown>): void;
  onReset(): void;
}

const FIELD_WIDTH = 240;
const GAP = 12;
const BUTTONS_WIDTH = 220;

/** The filter form of a list page. Fields that don't fit in its one line wait until the user opens it. */
export const ListFilterBar = memo(function ListFilterBar(props: ListFilterBarProps) {
  const { queryConditions, initialValues, onQuery, onReset } = props;
  const { t } = useTranslation('common');
  const [form] = Form.useForm<Record<string, unknown>>();
  const [isOpen, setOpen] = useState(false);
  const [barRef, { width }] = useElementSize<HTMLDivElement>();
  const fitting = countFitting(queryConditions, width - BUTTONS_WIDTH);
  const overflows = fitting < queryConditions.length;
  const reset = () => {
    form.setFieldsValue(toFormValues(queryConditions, {}));
    onReset();
  };
  return (
    <div ref={barRef} className="yqt-filter-bar">
      {/* Its own name keeps the labels of a dialog's fields from leading here. */}
      <Form
        form={form}
        name={useId()}
        layout="inline"
        initialValues={initialValues && toFormValues(queryConditions, initialValues)}
        onFinish={(values) => onQuery(toQueryValues(queryConditions, values))}
      >
        {queryConditions.map((condition, index) => (
          <Form.Item
            key={condition.key}
            name={condition.key}
            label={condition.label}
            hidden={!isOpen && index >= fitting}
            colon={false}
            style={{ width: condition.width ?? FIELD_WIDTH }}
          >
            <FormField condition={condition} />
          </Form.Item>
        ))}
        <div className="yqt-filter-buttons">
          <Button type="primary" htmlType="submit">
            {t('searchPanel.chaxun')}
          </Button>
          <Button onClick={reset}>{t('searchPanel.chongzhi')}</Button>
          {overflows && (
            <Button type="link" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
              {t(isOpen ? 'searchPanel.shouqi' : 'searchPanel.zhankai')}
              {isOpen ? <UpOutlined /> : <DownOutlined />}
            </Button>
          )}
        </div>
      </Form>
    </div>
  );
});

/** At least one field always shows. */
function countFitting(conditions: QueryCondition[], width: number): number {
  let left = width;
  const first = conditions.findIndex((condition) => {
    left -= (condition.width ?? FIELD_WIDTH) + GAP;
    return left < 0;
  });
  return first < 0 ? conditions.length : Math.max(1, first);
}
