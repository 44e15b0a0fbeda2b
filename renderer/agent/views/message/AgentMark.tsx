/** The assistant's sign. */
export function AgentMark() {
  return (
    <svg className="chat-sdk-agent-mark" viewBox="0 0 24 24" aria-hidden>
      <rect width="24" height="24" rx="7" />
      <path d="M12 5.2c.5 3.9 2.9 6.3 6.8 6.8-3.9.5-6.3 2.9-6.8 6.8-.5-3.9-2.9-6.3-6.8-6.8 3.9-.5 6.3-2.9 6.8-6.8Z" />
    </svg>
  );
}
