/*
 * Shows the consent checkbox, a button that opens the text, and the dialog with it. Both flags
 * live in the parent, so LoginForm can check the consent before it sends anything.
 */
import { Checkbox, Modal } from 'antd';
import { useTranslation } from 'react-i18next';

interface Props {
  isModalOpen: boolean;
  setIsModalOpen(open: boolean): void;
  agreementTrue: boolean;
  setAgreementTrue(agreed: boolean): void;
}

/** The service agreement: whoever unticks it gets to read it. */
export function Agreement({ isModalOpen, setIsModalOpen, agreementTrue, setAgreementTrue }: Props) {
  const { t } = useTranslation('pages/login');
  return (
    <div className="yqt-agreement">
      <Checkbox
        checked={agreementTrue}
        aria-label={t('tongyixieyi')}
        onChange={({ target }) => {
          setAgreementTrue(target.checked);
          // The dialog follows the opposite of the tick: unticking opens it, ticking leaves it
          // closed. Closing the dialog does not change the consent.
          setIsModalOpen(!target.checked);
        }}
      />
      <button
        type="button"
        className="yqt-agreement-link"
        onClick={(event) => {
          // Keeps the click from reaching handlers of elements around the button.
          event.stopPropagation();
          setIsModalOpen(true);
        }}
      >
        {t('tongyixieyi')}
      </button>
      <Modal
        open={isModalOpen}
        width={900}
        footer={null}
        title={t('xieyi.biaoti')}
        onCancel={() => setIsModalOpen(false)}
      >
        <div className="yqt-agreement-text">
          {t('xieyi.neirong')
            .split('\n')
            .map((paragraph) => (
              <p key={paragraph}>{paragraph}</p>
            ))}
        </div>
      </Modal>
    </div>
  );
}
