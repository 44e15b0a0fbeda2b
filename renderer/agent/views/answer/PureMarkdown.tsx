/*
 * Draws one markdown text in stages, so that long and growing answers stay cheap. PureMarkdown
 * takes off the front matter, cuts the rest into blocks and hands them in groups to Part, which
 * draws them or holds their place with plain text. Each Block then parses its own source alone and
 * tells the code views below it through GrowingBlock whether more is coming. The memos between
 * these stages compare text, so they depend on the same text being cut into the same blocks each
 * time.
 */
import { type ComponentProps, memo, useContext, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import Markdown, { type Components, defaultUrlTransform, type ExtraProps } from 'react-markdown';
import rehypeRaw from 'rehype-raw';
import rehypeSanitize, { defaultSchema } from 'rehype-sanitize';
import remarkGfm from 'remark-gfm';
import { serverAddress } from '../../../shell/core/serverAddress';
import { DrawBoundary } from '../../../shell/ui/page/DrawBoundary';
import { useDrawnNear, useLater } from '../drawNear';
import { AnswerPicture } from './AnswerPicture';
import { endBareLinks } from './bareLinks';
import { type Fence, type MarkdownBlock, readFence, readPlainLines, splitLines, splitMarkdownBlocks } from './blocks';
import { dropHelpers, helpEmphasis } from './emphasis';
import { GrowingBlock } from './growing';
import { HighlightedCode } from './HighlightedCode';
import { HtmlToggleBlock } from './HtmlToggleBlock';
import { completeGrowing, fixSetextHeadings, isLikelyMarkdown, isTooDense, splitFrontMatter } from './markdownText';
import { SOURCE, withoutMarkers } from './segments';
import { keepUnknownTags } from './unknownTags';

type Node = NonNullable<ExtraProps['node']>;

/**
 * Tags under strip vanish together with their content, while other tags that are not listed lose
 * only themselves and leave their text. A sup may carry no other class than that of the citation
 * marker, on which the sup component below relies.
 */
const SANITIZE_SCHEMA = {
  ...defaultSchema,
  strip: ['script', 'style'],
  // What a picture shows on other screens would come from anywhere.
  tagNames: [
    ...(defaultSchema.tagNames ?? []).filter((name) => name !== 'source'),
    'mark',
    'u',
    'small',
    'caption',
    'figure',
    'figcaption',
  ],
  attributes: {
    ...defaultSchema.attributes,
    sup: [['className', 'chat-sdk-citation-marker'] as [string, string], 'dataCitationIndex'],
  },
  protocols: { ...defaultSchema.protocols, src: ['http', 'https', 'data'] },
};

type RemarkPlugins = NonNullable<ComponentProps<typeof Markdown>['remarkPlugins']>;

const REMARK: RemarkPlugins = [[remarkGfm, { singleTilde: false }], dropHelpers]; // "3~5 天，10~20 个" strikes nothing out
const REMARK_COMPLETE: RemarkPlugins = [...REMARK, keepUnknownTags];
const REHYPE: ComponentProps<typeof Markdown>['rehypePlugins'] = [[rehypeSanitize, SANITIZE_SCHEMA]];
/**
 * The order matters: rehypeRaw makes elements of the written HTML, and the sanitiser after it
 * checks them. The other way round, those elements would be drawn unchecked.
 */
const REHYPE_WITH_HTML: ComponentProps<typeof Markdown>['rehypePlugins'] = [rehypeRaw, ...REHYPE];

/**
 * Joins the text at any depth: a code element holding "a", a span with "b" and "c" gives "abc".
 * Nodes with neither text nor children, such as comments, add nothing.
 */
function extractText(node: Node | Node['children'][number]): string {
  if (node.type === 'text') return node.value;
  return 'children' in node ? node.children.map(extractText).join('') : '';
}

type Handlers = NonNullable<NonNullable<ComponentProps<typeof Markdown>['remarkRehypeOptions']>['handlers']>;

/**
 * A reference and its note swap the two names: for label 1, the reference is note-of-1 and points
 * to note-1, and the note is note-1 and points back to note-of-1. Changing one side alone breaks
 * the jump in both directions.
 */
const noteMark = (label: string, [id, target]: [string, string], ariaLabel?: string): Node => {
  const text = { type: 'text', value: label } as const;
  const link: Node = { type: 'element', tagName: 'a', properties: { href: `#${target}`, ariaLabel }, children: [text] };
  return { type: 'element', tagName: 'sup', properties: { id }, children: [link] };
};

/** Notes stand where they are written, under their own names: a long text is read in parts, which can't number them. */
const NOTES: Handlers = {
  footnoteReference: (_state, { label }) => noteMark(label, [`note-of-${label}`, `note-${label}`]),
  footnoteDefinition(state, note) {
    if (!note.children.length) return undefined; // only says that there is one
    const { label } = note;
    const back = noteMark(label, [`note-${label}`, `note-of-${label}`], String(state.options.footnoteBackLabel));
    const content = state.all(note);
    const [first, ...others] = content;
    // A note that begins with a paragraph gets its mark inside it, so that both share a line. One
    // that begins with a list or code has no such place, and the mark goes before it.
    if (first?.type !== 'element' || first.tagName !== 'p') return [back, ...content];
    return [{ ...first, children: [back, { type: 'text', value: ' ' }, ...first.children] }, ...others];
  },
};

const components: Components = {
  pre({ node, children }) {
    const [code] = node?.children ?? [];
    // Written HTML may hold a pre without a code element; it stays as it is.
    if (code?.type !== 'element' || code.tagName !== 'code') return <pre>{children}</pre>;
    // Citation markers are put into the text before it is parsed, so they get into code too and
    // have to come out again here. Only one line break is cut, the one that the markdown
    // conversion adds; empty last lines of the code itself stay.
    const text = withoutMarkers(extractText(code)).replace(/\n$/, '');
    const names = code.properties.className;
    // The class "language-objective-c" gives "objective-c"; code without such a class gives an
    // empty language.
    const language = /language-([\w-]+)/.exec(String(Array.isArray(names) ? names[0] : (names ?? '')))?.[1];
    return <CodeBlock code={text} language={language ?? ''} />;
  },
  code: ({ node: _node, ...props }) => <code {...props} className="inline-code" />,
  table: ({ node: _node, ...props }) => (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a wide table is scrolled with the keyboard
    <div className="markdown-table-wrapper" tabIndex={0}>
      <table {...props} />
    </div>
  ),
  img: ({ node: _node, src, ...props }) => (
    <AnswerPicture {...props} src={typeof src === 'string' ? serverAddress(src) : undefined} />
  ),
  sup: ({ node: _node, ...props }) =>
    props.className === 'chat-sdk-citation-marker' ? <CitationMarker {...props} /> : <sup {...props} />,
};

/**
 * What SOURCE matches is cut from the title, and the rest is put into the translated one. The
 * button lets the keyboard reach the marker.
 */
function CitationMarker({ children, title = '', ...props }: ComponentProps<'sup'>) {
  const { t } = useTranslation('components/agentChat');
  return (
    <sup {...props} title={t('laiyuan', { name: title.replace(SOURCE, '') })}>
      <button type="button">{children}</button>
    </sup>
  );
}

/**
 * The default transform empties data addresses, so pictures have to pass before it.
 * "data:image/png;base64,…" stays, "data:text/html,…" becomes an empty string.
 */
const keepPictures = (address: string) =>
  /^data:image\/(png|jpe?g|gif|webp|svg\+xml);/i.test(address) ? address : defaultUrlTransform(address);

interface BlockProps extends MarkdownBlock {
  isGrowing: boolean;
}

/**
 * Its caller spreads the block into separate props, so the memo compares the source by value.
 * Passed as one object, which is new after each cut, every block would be parsed again with each
 * word. If drawing fails, the boundary shows the source as text.
 */
const Block = memo(function Block({ source, isContinued, isGrowing }: BlockProps) {
  return (
    <GrowingBlock value={isGrowing}>
      <div className={isContinued ? 'markdown-block continued' : 'markdown-block'}>
        <DrawBoundary subject={source} fallback={<p className="markdown-raw">{source}</p>}>
          <BlockContent source={source} />
        </DrawBoundary>
      </div>
    </GrowingBlock>
  );
});

function BlockContent({ source }: { source: string }) {
  const { t } = useTranslation('components/agentChat');
  const isGrowing = useContext(GrowingBlock);
  // The cases go from special to general: a fence and plain lines need no markdown parser, and a
  // text that is too dense for it shows as written.
  const fence = readFence(source);
  if (fence) return <CodeBlock {...fence} />;
  const lines = readPlainLines(source);
  if (lines) return <p>{lines.flatMap((line, index) => (index ? [<br key={`${index}`} />, line] : line))}</p>;
  if (isTooDense(source)) return <p className="markdown-raw">{source}</p>;
  // Without a "<" there can be no written HTML, so the further pass of rehypeRaw is spared. With
  // one, allowDangerousHtml must stay on, or the HTML would be dropped before rehypeRaw sees it.
  return (
    <Markdown
      remarkPlugins={isGrowing ? REMARK : REMARK_COMPLETE}
      remarkRehypeOptions={{
        allowDangerousHtml: true,
        handlers: NOTES,
        footnoteBackLabel: t('huidaozhengwen'),
      }}
      rehypePlugins={source.includes('<') ? REHYPE_WITH_HTML : REHYPE}
      components={components}
      urlTransform={keepPictures}
    >
      {helpEmphasis(endBareLinks(isGrowing ? completeGrowing(source) : source))}
    </Markdown>
  );
}

function CodeBlock({ code, language }: Fence) {
  // "HTML" and "html" both get the page view; "htm" is only coloured.
  return language.toLowerCase() === 'html' ? (
    <HtmlToggleBlock code={code} />
  ) : (
    <HighlightedCode code={code} language={language} />
  );
}

/** Of a long text only the parts in sight are laid out and painted; so many blocks make one. */
const PART = 20;
/** So many parts at each end are drawn with a text, others when they come near: an answer may have a million letters. */
const EAGER = 2;
/** Cutting a text with more parts takes a task already. One that comes whole draws its end in the next task, then its start. */
const LONG = 50;

interface PartProps {
  blocks: readonly MarkdownBlock[];
  isEager: boolean;
  /** Frames to wait before that. */
  wait: number;
  /** The next words belong to its last block. */
  isGrowing: boolean;
  /** No more blocks will come. */
  isSettled: boolean;
}

/**
 * Until a part is drawn it holds the sources of its blocks as text, so that its words are in the
 * document and can be found.
 */
const Part = memo(function Part({ blocks, isEager, wait, isGrowing, isSettled }: PartProps) {
  const { place, isDrawn } = useDrawnNear(isEager, { isEarly: false }); // all of them would fill the memory
  // Only a full part waits. The last one, with fewer than 20 blocks, is ready at once, and so are
  // parts that are not eager.
  const isReady = useLater(isEager && blocks.length === PART ? wait : 0);
  const names = [
    'markdown-part',
    isSettled && 'settled',
    blocks[0]?.isContinued && 'continued',
    !(isDrawn && isReady) && 'markdown-raw',
    !isReady && 'coming',
  ];
  return (
    <div ref={place} className={names.filter(Boolean).join(' ')}>
      {isDrawn && isReady
        ? blocks.map((block, index) => (
            <Block key={index} {...block} isGrowing={isGrowing && index === blocks.length - 1} />
          ))
        : blocks.map(({ source }) => source.trim()).join('\n\n')}
    </div>
  );
}, isSamePart);

/** A growing answer is cut anew each time, into the same blocks up to its end. */
function isSamePart(one: PartProps, other: PartProps): boolean {
  // isEager and wait are left out on purpose of the comparison: a part that stops being among the
  // last ones as the text grows is not drawn again for that alone.
  return (
    one.isGrowing === other.isGrowing &&
    one.isSettled === other.isSettled &&
    one.blocks.length === other.blocks.length &&
    one.blocks.every(({ source, isContinued }, index) => {
      // The lengths were found equal above, so there is a block at each index.
      const same = other.blocks[index]!;
      return source === same.source && isContinued === same.isContinued;
    })
  );
}

/** One markdown text. Only the blocks that have changed are parsed again. */
export function PureMarkdown({ text, isStreaming = false }: { text: string; isStreaming?: boolean }) {
  const { frontMatter, body } = useMemo(() => splitFrontMatter(text), [text]);
  const blocks = useMemo(() => {
    const fixed = fixSetextHeadings(body);
    return isLikelyMarkdown(fixed) ? splitMarkdownBlocks(fixed) : splitLines(fixed);
  }, [body]);
  // 45 blocks make 3 parts, the last with 5; an empty text makes none.
  const parts = Math.ceil(blocks.length / PART);
  return (
    <>
      {frontMatter && <pre className="chat-sdk-skill-frontmatter">{frontMatter}</pre>}
      {Array.from({ length: parts }, (_, place) => {
        // Part 2 holds blocks 40 to 59. The start is also its key, so a part stays mounted while
        // others are added after it. With 40 blocks in all, part 1 is full but not settled, since
        // its end, 40, is not below 40. Of 7 parts, 0, 1, 5 and 6 are eager.
        const [start, end] = [place * PART, (place + 1) * PART];
        return (
          <Part
            key={`${start}`}
            blocks={blocks.slice(start, end)}
            isEager={place < EAGER || place >= parts - EAGER}
            wait={parts > LONG ? (place < EAGER ? 2 : 1) : 0}
            isGrowing={isStreaming && place === parts - 1}
            isSettled={end < blocks.length}
          />
        );
      })}
    </>
  );
}
