/*
 * Shows the guide for embedding an employee in a portal and offers the same guide as an HTML or
 * Markdown file. One set of options feeds the document on screen and both files, so they agree on
 * address, employee and language. The document is made of typed blocks, and one component turns
 * each type into its markup.
 */
import { DownloadOutlined } from '@ant-design/icons';
import { Alert, Button, Drawer } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { HighlightedCode } from '../../../agent';
import { sanitizeFileName } from '../../../platform/download';
import type { DigitalEmployee } from '../../../services/agent/people';
import { fileOps } from '../../../services/fileOps';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { buildEmbedGuideDocument, type GuideBlock } from '../../guide/document';
import { buildEmbedGuideHtml, buildEmbedGuideMarkdown } from '../../guide/files';
import { useTold } from '../../parts/useTold';

interface EmbedGuideDrawerProps {
  open: boolean;
  /**
   * Goes into the guide as the address of the server, so it has to be one that the portal can use.
   */
  baseUrl: string;
  employee: DigitalEmployee;
  onClose(): void;
}

/** What the customer's developers do to show the employee in their portal. */
export function EmbedGuideDrawer({ open, baseUrl, employee, onClose }: EmbedGuideDrawerProps) {
  const { t, i18n } = useTranslation('pages/digitalEmployeeEmbed');
  const told = useTold();
  // Memoised because the guide below is rebuilt whenever this object changes. The resolved
  // language is the one whose texts are really loaded; the requested one steps in while none is
  // resolved.
  const options = useMemo(
    () => ({ baseUrl, employee, t, language: i18n.resolvedLanguage ?? i18n.language }),
    [baseUrl, employee, t, i18n.resolvedLanguage, i18n.language],
  );
  // Built only while the drawer is open; a closed one costs nothing and has no content.
  const guide = useMemo(() => (open ? buildEmbedGuideDocument(options) : undefined), [open, options]);

  // Builds the file from the options at the moment of the choice, not from the guide on screen.
  // Every kind other than "html" gives Markdown, so a third menu entry needs its own branch here.
  // The title is cleaned for use as a file name: a title "Guide" gives "Guide.html" or "Guide.md".
  const download = (kind: string) =>
    told(
      async () => {
        const isPage = kind === 'html';
        const text = isPage ? buildEmbedGuideHtml(options) : buildEmbedGuideMarkdown(options);
        await fileOps.download(text, `${sanitizeFileName(t('guide.title'))}.${isPage ? 'html' : 'md'}`);
      },
      { failure: t('guide.downloadFailed') },
    );
  // Sections are numbered by their position, starting at 1, so reordering them in the document
  // renumbers the headings. Their titles serve as keys and have to differ.
  return (
    <Drawer
      open={open}
      size={820}
      destroyOnHidden
      title={t('guide.title')}
      onClose={onClose}
      extra={
        <ChoiceMenu
          menu={{
            items: [
              { key: 'html', label: t('guide.asHtml') },
              { key: 'markdown', label: t('guide.asMarkdown') },
            ],
            onClick: ({ key }) => void download(key),
          }}
        >
          <Button icon={<DownloadOutlined />}>{t('guide.download')}</Button>
        </ChoiceMenu>
      }
    >
      {guide && (
        <article className="yqt-embed-guide">
          <p>{guide.subtitle}</p>
          <p className="yqt-admin-note">{guide.estimatedTime}</p>
          <Alert type="warning" showIcon title={guide.security.title} description={guide.security.body} />
          {guide.sections.map((section, index) => (
            <section key={section.title}>
              <h2>
                {index + 1}. {section.title}
              </h2>
              <p>{section.lead}</p>
              {section.blocks.map((block, place) => (
                <Block key={place} block={block} />
              ))}
            </section>
          ))}
        </article>
      )}
    </Drawer>
  );
}

/**
 * Each type of block needs a case here. One without a case falls through the switch, and React
 * draws nothing for it.
 */
function Block({ block }: { block: GuideBlock }) {
  switch (block.type) {
    // Both are plain lists and differ in the tag alone: steps are numbered, a checklist is not.
    // The texts are the keys, so no text may occur twice within one list.
    case 'orderedList':
    case 'checklist': {
      const List = block.type === 'checklist' ? 'ul' : 'ol';
      return (
        <List>
          {block.items.map((item) => (
            <li key={item}>{item}</li>
          ))}
        </List>
      );
    }
    // The labels are keys here, so they must be unique within the block.
    case 'definitions':
      return (
        <>
          {block.label && <h3>{block.label}</h3>}
          <dl>
            {block.items.map(({ label, value }) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        </>
      );
    case 'callout':
      return <Alert type="info" showIcon title={block.title} description={block.body} />;
    case 'note':
      return <p className="yqt-admin-note">{block.body}</p>;
    case 'code':
      return <EmbedCodeBlock {...block} />;
  }
}

/**
 * An absent or empty label leaves out the heading, and the code stands alone.
 */
function EmbedCodeBlock({ label, code, language }: { label?: string; code: string; language: string }) {
  return (
    <div className="chat-sdk-root">
      {label && <h3>{label}</h3>}
      <HighlightedCode code={code} language={language} />
    </div>
  );
}
