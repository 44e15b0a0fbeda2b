/*
 * Draws a Word file piece by piece into an article element that React leaves empty. The file is
 * unpacked first, then WordPage turns each piece of XML into nodes that are appended by hand, with
 * a pause between pieces so the page stays responsive. The state only says whether something can
 * be seen yet and how many paragraphs were left out.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { followLink } from '../answer/links';
import { FileFailure, FileLoading } from './FileNotices';
import { OfficePart, readXml, unpackFile } from './officeFile';
import { WordPage } from './wordPage';

export function WordView({ file }: { file: Blob }) {
  const { t } = useTranslation('components/agentChat');
  const page = useRef<HTMLElement>(null);
  const [state, setState] = useState<'reading' | 'broken' | { hiddenParagraphs: number }>('reading');

  useEffect(() => {
    const left = new AbortController();
    // One address per picture name: a picture used twice shares it, and the cleanup can revoke
    // them all.
    const addresses = new Map<string, string>();
    const draw = async () => {
      const { path, text, parts, pictures } = await unpackFile(file, left.signal);
      const pictureAt = (name: string) => {
        const picture = pictures.get(name);
        if (picture && !addresses.has(name)) addresses.set(name, URL.createObjectURL(picture));
        return addresses.get(name);
      };
      const writer = new WordPage(new OfficePart(parts, path), { pictureAt, missingPicture: t('tuxingwufaxianshi') });
      for (const piece of text.pieces) {
        if (left.signal.aborted) return;
        page.current?.append(writer.draw(readXml(piece)));
        // The first piece ends the loading state and uncovers the article, long before the last
        // one is drawn.
        setState({ hiddenParagraphs: 0 });
        await new Promise((resolve) => setTimeout(resolve)); // the user goes first
      }
      page.current?.append(...writer.notes);
      // Also ends the loading state of a document without pieces.
      setState({ hiddenParagraphs: text.hiddenParagraphs });
    };
    // React doesn't know these nodes, so the former file's have to be removed by hand.
    page.current?.replaceChildren();
    setState('reading');
    // Once a piece is visible, a later failure keeps what has been drawn.
    draw().catch(() => !left.signal.aborted && setState((shown) => (shown === 'reading' ? 'broken' : shown)));
    return () => {
      left.abort();
      for (const address of addresses.values()) URL.revokeObjectURL(address);
    };
  }, [file, t]);

  if (state === 'broken') return <FileFailure reason={t('wenjianwufaduqu')} />;
  const rows = state === 'reading' ? 0 : state.hiddenParagraphs;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only the links in it are followed, by keyboard too
    // biome-ignore lint/a11y/useKeyWithClickEvents: the browser makes a click of the keys on a link
    <div className="chat-sdk-word" onClick={followLink} onAuxClick={followLink}>
      {state === 'reading' && <FileLoading />}
      <article ref={page} hidden={state === 'reading'} />
      {rows > 0 && <p className="chat-sdk-file-rest">{t('weixianshihangshu', { count: rows })}</p>}
    </div>
  );
}
