/** What the conversation itself says in its messages. Views show it in the user's language, under the same names. */
export const OWN_TEXTS = {
  thinking: '正在思考...',
  running: '运行中...',
  cancelled: '用户取消了本次对话',
  stopUnheard: '网络中断，服务器还没有收到停止请求，智能体可能仍在运行。正在重试。',
  unknownError: '未知错误',
  runGone: '对话已结束或已在其他窗口打开',
  handoffFailed: '专家执行遇到问题，正在退回 AI 助手继续处理。',
  offline: '网络连接失败，请检查网络',
  connectionLost: '网络连接已中断，回答可能不完整。重新打开对话可查看最新进展。',
  serverFailed: '服务暂时不可用，请稍后重试',
  busy: '当前会话正在处理其他消息，请稍后重试',
  decisionFailed: '确认提交失败',
  answerFailed: '答案提交失败',
  notWaiting: '交互请求不存在',
  decisionOver: '本地工具确认已失效',
} as const;

/** Begins the notice of a failed step; the reason follows. */
export const FAILURE = '处理异常: ';
