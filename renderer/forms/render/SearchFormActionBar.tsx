import { DownOutlined, UpOutlined } from '@ant-design/icons';
import { Button, Flex } from 'antd';
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { FORM_TEXTS } from './context';
import type { FormInstance } from './formInstance';

type ActionName = 'submit' | 'reset';

interface SearchFormActionBarProps {
  form: Pick<FormInstance, 'submit' | 'resetFields'>;
  /** Without it a reset form is submitted at once, so that an emptied search finds everything. */
  onReset?(form: SearchFormActionBarProps['form']): void;
  /** Draws buttons of the page's own in place of these. */
  searchBtnRender?(submit: () => void, reset: () => void, state: { loading: boolean }): ReactNode[] | undefined;
  searchText: ReactNode;
  resetText: ReactNode;
  hasCollapse?: boolean;
  isExpand?: boolean;
  setExpand?(isExpand: boolean): void;
  loading?: boolean;
  /** In the mode "simple" the buttons that stay: those that are named, or both with any flag. */
  retainBtn?: boolean | ActionName[];
  mode?: string;
  className?: string;
  style?: CSSProperties;
}

/** The buttons under a form that is there to be sent again and again, such as a search. */
export function SearchFormActionBar({
  form,
  onReset,
  searchBtnRender,
  searchText,
  resetText,
  hasCollapse,
  isExpand = false,
  setExpand,
  loading = false,
  retainBtn,
  mode,
  className = '',
  style,
}: SearchFormActionBarProps) {
  const { t } = useTranslation(FORM_TEXTS);
  const submit = () => void form.submit();
  const reset = () => {
    if (onReset) return onReset(form);
    form.resetFields();
    submit();
  };
  const hasButton = (name: ActionName) =>
    mode !== 'simple' || typeof retainBtn === 'boolean' || Boolean(retainBtn?.includes(name));
  const own = searchBtnRender?.(submit, reset, { loading });
  return (
    <Flex justify="end" gap={8} className={`flex justify-end w-100 ${className}`} style={{ width: '100%', ...style }}>
      {own?.map((button, place) => (
        <span key={place}>{button}</span>
      ))}
      {!searchBtnRender && (
        <>
          {hasButton('submit') && (
            <Button type="primary" loading={loading} onClick={submit}>
              {searchText}
            </Button>
          )}
          {hasButton('reset') && <Button onClick={reset}>{resetText}</Button>}
          {hasCollapse && (
            <Button
              type="link"
              icon={isExpand ? <UpOutlined /> : <DownOutlined />}
              iconPlacement="end"
              onClick={() => setExpand?.(!isExpand)}
            >
              {t(isExpand ? 'fold' : 'expand')}
            </Button>
          )}
        </>
      )}
    </Flex>
  );
}
