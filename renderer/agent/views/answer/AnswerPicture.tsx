import { PictureOutlined } from '@ant-design/icons';
import { type ComponentProps, type MouseEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import './SandboxedHtml.css';

/** Those that the user has asked for stay, also when their answer is drawn again. */
const asked = new Set<string>();

const siteOf = (address: string) =>
  URL.canParse(address, location.href) ? new URL(address, location.href) : undefined;

/**
 * A picture in an answer. One of another site loads when the user asks for it: a document that the agent has read may have
 * made it write what it knows into the address.
 */
export function AnswerPicture({ src = '', alt = '', ...props }: ComponentProps<'img'>) {
  const { t } = useTranslation('components/agentChat');
  const [, redraw] = useState(0);
  const site = siteOf(src);
  const isOutside = site !== undefined && /^https?:$/.test(site.protocol) && site.origin !== location.origin;
  if (!isOutside || asked.has(src)) return <img {...props} src={src || undefined} alt={alt} loading="lazy" />;
  const show = (event: MouseEvent) => {
    event.preventDefault(); // it may stand in a link
    event.stopPropagation();
    asked.add(src);
    redraw((count) => count + 1);
  };
  return (
    <button type="button" className="chat-sdk-outside-picture" title={src} onClick={show}>
      <PictureOutlined />
      <span>{alt || t('tupian')}</span>
      <span>{t('congjiazai', { site: site.host })}</span>
    </button>
  );
}
