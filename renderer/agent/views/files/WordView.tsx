import { Spin } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { followLink } from '../answer/links';
import { FileFailure } from './FileFailure';
import { OfficePart, unpackFile } from './officeFile';
import { drawWordPage } from './wordPage';

export function WordView({ file }: { file: Blob }) {
  const { t } = useTranslation('components/agentChat');
  const page = useRef<HTMLElement>(null);
  const [state, setState] = useState<'reading' | 'broken' | { hiddenBlocks: number }>('reading');

  useEffect(() => {
    const left = new AbortController();
    const addresses = new Map<string, string>();
    const draw = async () => {
      const files = await unpackFile(file, left.signal);
      const document = new OfficePart(files).part('officeDocument');
      if (left.signal.aborted || !document) throw new Error('No word-processor file');
      const pictureAt = (path: string) => {
        const bytes = files.get(path);
        if (bytes && !addresses.has(path)) addresses.set(path, URL.createObjectURL(new Blob([bytes])));
        return addresses.get(path);
      };
      const { blocks, hiddenBlocks } = drawWordPage(document, pictureAt);
      page.current?.replaceChildren(...blocks);
      setState({ hiddenBlocks });
    };
    draw().catch(() => !left.signal.aborted && setState('broken'));
    return () => {
      left.abort();
      for (const address of addresses.values()) URL.revokeObjectURL(address);
    };
  }, [file]);

  if (state === 'broken') return <FileFailure reason={t('wenjianwufaduqu')} />;
  const rows = state === 'reading' ? 0 : state.hiddenBlocks;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only the links in it are followed, by keyboard too
    // biome-ignore lint/a11y/useKeyWithClickEvents: the browser makes a click of the keys on a link
    <div className="chat-sdk-word" onClick={followLink} onAuxClick={followLink}>
      {state === 'reading' && <Spin className="chat-sdk-file-notice" />}
      <article ref={page} hidden={state === 'reading'} />
      {rows > 0 && <p className="chat-sdk-file-rest">{t('weixianshihangshu', { rows })}</p>}
    </div>
  );
}
