import { useTranslation } from 'react-i18next';
import { languageOf, useRenderContext } from '../render/context';

/** The texts of the phone's own widgets, in the language of the form. */
export const usePhoneText = () => {
  const { locale } = useRenderContext();
  return useTranslation('components/phoneForm', { lng: languageOf(locale) });
};
