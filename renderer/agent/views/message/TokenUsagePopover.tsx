/*
 * Shows the tokens a message has used as a short line of input and output, with a full breakdown
 * on hover or keyboard focus. Both read the same record: the line shortens its counts with
 * formatTokensK, while the breakdown writes them out for the user's language.
 */
import { Popover } from 'antd';
import { useTranslation } from 'react-i18next';
import type { TokenUsage } from '../../core/types';
import { formatTokensK, getInputDetailItems } from './messageInfo';

export function TokenUsagePopover({ tokenUsage }: { tokenUsage?: TokenUsage }) {
  const { t } = useTranslation('components/agentChat');
  // A missing record and a total of 0 are treated alike: no button and no popover.
  if (!tokenUsage?.total_tokens) return null;
  const { prompt_tokens, completion_tokens } = tokenUsage;
  return (
    <Popover placement="top" content={<PopoverContent tokenUsage={tokenUsage} />} trigger={['hover', 'focus']}>
      <button type="button" className="chat-sdk-footer-item token-usage-trigger">
        <span className="chat-sdk-dot idle" aria-hidden />
        {t('shuru', { tokens: formatTokensK(prompt_tokens) })} ·{' '}
        {t('shuchu', { tokens: formatTokensK(completion_tokens) })}
      </button>
    </Popover>
  );
}

function PopoverContent({ tokenUsage }: { tokenUsage: TokenUsage }) {
  const { t, i18n } = useTranslation('components/agentChat');
  // A missing count reads as 0. In English, 12345 is written as 12,345.
  const count = (value: number | undefined) => (value ?? 0).toLocaleString(i18n.language);
  const { total_tokens = 0, prompt_tokens, completion_tokens, context_size } = tokenUsage;
  const details = getInputDetailItems(tokenUsage, t);
  // The details stand between input and output because they break down the input; a share of
  // 33.333 is shown as 33.3%. A context size of 0 or none leaves its row out, and the explicit
  // null keeps a bare 0 from being printed.
  return (
    <dl className="chat-sdk-token-usage">
      <div>
        <dt>{t('shurutoken')}</dt>
        <dd>{count(prompt_tokens)}</dd>
      </div>
      {details.map(({ category, label, count: tokens, percent }) => (
        <div key={category} className="detail">
          <dt>{label}</dt>
          <dd>
            {count(tokens)}
            <small>{percent.toFixed(1)}%</small>
          </dd>
        </div>
      ))}
      <div>
        <dt>{t('shuchutoken')}</dt>
        <dd>{count(completion_tokens)}</dd>
      </div>
      <div className="total">
        <dt>{t('heji')}</dt>
        <dd>{count(total_tokens)}</dd>
      </div>
      {context_size ? (
        <div className="detail">
          <dt>{t('shangxiawendaxiao')}</dt>
          <dd>{formatTokensK(context_size)}</dd>
        </div>
      ) : null}
    </dl>
  );
}
