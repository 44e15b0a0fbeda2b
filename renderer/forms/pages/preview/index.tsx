import { Empty } from 'antd';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import FormView from './FormView';

/** The form that the address names, in a window of its own. */
export default function FormPreview() {
  const { t } = useTranslation('pages/formRecords');
  const [parameters] = useSearchParams();
  const { id, ...query } = Object.fromEntries(parameters);
  if (!id) return <Empty description={t('preview.noId')} />;
  return <FormView key={`${id}:${parameters}`} id={id} query={query} isPage />;
}
