/*
 * Turns the plain text that a knowledge search returns into single results and draws them with
 * their source and score, or draws nothing if the text holds none.
 */
import { useTranslation } from 'react-i18next';

interface KnowledgeResult {
  source: string;
  score: number;
  content: string;
}

/**
 * Matches a block such as "[1] (来源: a.md, 相关度: 0.87)" with the content from the next line on. The
 * source may itself contain commas.
 */
const RESULT = /^\s*\[\d+\] *\(来源: *(.*?), *相关度: *([\d.]+)\)\r?\n([\s\S]*)$/;

export function parseKnowledgeResults(output: unknown): KnowledgeResult[] {
  if (typeof output !== 'string') return [];
  return output.split('\n\n---\n\n').flatMap((block) => {
    const [, source = '', score = '', content = ''] = RESULT.exec(block) ?? [];
    // A block without such a head is dropped, so other output gives an empty list.
    return score ? { source, score: Number(score), content: content.trim() } : [];
  });
}

/** What a search in the knowledge bases has found. */
export function KnowledgeSearchResults({ output }: { output: unknown }) {
  const { t } = useTranslation('components/agentChat');
  const results = parseKnowledgeResults(output);
  if (!results.length) return null;
  return (
    <section className="chat-sdk-tool-section">
      <h3>{t('jiansuojieguo', { total: results.length })}</h3>
      {results.map(({ source, score, content }, index) => (
        <article key={`${source}-${index}`} className="chat-sdk-knowledge">
          <header>
            <strong>{source}</strong>
            <span>{`${(score * 100).toFixed(0)}%`}</span>
          </header>
          <p>{content}</p>
        </article>
      ))}
    </section>
  );
}
