/*
 * Sends a question to the search of one knowledge base and lists the passages found, each with its
 * source, place and score. Typing changes only `query`; the request goes out when the search is
 * submitted. `hits` stays undefined until a first answer is in, so the note that nothing was found
 * cannot show before that.
 */
import { Empty, Input, Progress } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { KnowledgeHit } from '../../../services/agent/knowledge';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useTold } from '../../parts/useTold';
import { citationLocation } from './citation';

/** What agents would find for a question. */
export function SearchTab({ kbId }: { kbId: Id }) {
  const { t } = useTranslation('pages/knowledgeBase');
  const told = useTold();
  const [query, setQuery] = useState('');
  const [hits, setHits] = useState<KnowledgeHit[]>();
  const [isSearching, search] = useSingleRun(async () => {
    // A blank question sends nothing and leaves the earlier hits on show.
    if (!query.trim()) return;
    await told(
      async () => {
        const found = await quietAgentApi.searchKnowledgeBase(kbId, query.trim());
        // An answer that is not a list counts as nothing found. If the request fails, this line is
        // not reached and the earlier hits stay.
        setHits(Array.isArray(found) ? found : []);
      },
      { failure: t('caozuoshibai') },
    );
  });
  // A score of 0.87 is shown as 87 percent, and a missing one as 0.
  return (
    <div className="yqt-knowledge-search">
      <Input.Search
        value={query}
        enterButton={t('search.button')}
        placeholder={t('search.placeholder')}
        loading={isSearching}
        onChange={({ target }) => setQuery(target.value)}
        onSearch={() => void search()}
      />
      {hits?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('search.nothing')} />}
      <ol>
        {hits?.map(({ content, score = 0, source_name, citation }, place) => (
          <li key={place}>
            <header>
              <strong>{source_name}</strong>
              <span>{citationLocation(citation, t)}</span>
              <Progress
                percent={Math.round(score * 100)}
                size="small"
                aria-label={t('search.score')}
                style={{ width: 140 }}
              />
            </header>
            <p>{content}</p>
          </li>
        ))}
      </ol>
    </div>
  );
}
