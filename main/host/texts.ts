/** What users read of the host, and its English. Whatever else the host says is for its log, for agents or for the server. */
const english = {
  显示主窗口: 'Show the main window',
  退出: 'Quit',
  '正在运行的客户端没有响应，请结束它的进程后再启动':
    'The client that is running does not answer. End its process, then start again',
  有本地操作等待确认: 'A local action waits for your consent',
  登录即将过期: 'Your login ends soon',
  '当前登录将在 3 天内到期，请重新登录以保持客户端在线。':
    'It ends within 3 days. Log in again to keep the client connected.',
  用户未同意本次本地工具调用: 'The user did not agree to this call',
  本地工具确认已失效或已处理: 'This question has expired or was answered already',
  保存会话工具授权失败: 'The permission for this conversation could not be saved',
  路径不属于已登记的本地空间: 'This path lies outside the registered local spaces',
  '文件夹没有响应，所在的网络驱动器可能已断开': 'The folder does not answer. Its network drive may be disconnected',
  工作区路径不能为空: 'No working folder is chosen',
  工作区必须位于已登记的本地空间内: 'The working folder must lie inside a registered local space',
  工作区路径必须是目录: 'The working folder must be a folder',
  会话工作区不存在或不可访问: 'The working folder of this conversation is gone or out of reach',
  自动化任务根目录不存在或不可访问: 'The folder of this task is gone or out of reach',
  未找到任务: 'There is no such task',
  任务未绑定到当前设备: 'This task belongs to another device',
  未配置活动服务器: 'No server is chosen',
  替换前: 'before it was replaced',
  本地文件已不存在: 'This local file is gone',
  本地文件标识无效: 'This is no local file',
  该文件不在当前客户端设备上: 'This file is on another device',
  '文件过大，无法直接预览，请保存到本地后查看': 'This file is too large for a preview. Save it to look at it',
  '没有这个地址，请检查拼写和网络': 'There is no such address. Check its spelling and the network',
  '这个地址上没有服务器，请检查地址和端口': 'No server runs there. Check the address and its port',
  '服务器没有回应，请检查网络': 'The server does not answer. Check the network',
  客户端设备名不能为空: 'The device needs a name',
  'PDF 文件': 'PDF files',
  '磁盘空间已满，请清理后重试': 'The disk is full. Free some space and try again',
};

/** One of these texts: another one needs its English first. */
export type HostText = keyof typeof english;

/** The error that refuses something to the user: "路径不属于已登记的本地空间: /a". On its way to a page it is translated. */
export const refusal = (text: HostText, about?: string): Error =>
  new Error(about === undefined ? text : `${text}: ${about}`);

/** For the time before a page has said which one the user has chosen. */
export const systemLanguage = () => new Intl.DateTimeFormat().resolvedOptions().locale;

const FULL_DISK: HostText = '磁盘空间已满，请清理后重试';

/**
 * A text of the list, also with ": " and what it speaks of behind it. What the system says of a full disk becomes one of them,
 * and every other text stays as it is.
 */
export function translate(said: string, language: string): string {
  const text = /^ENOSPC\b/.test(said) ? FULL_DISK : said;
  if (!language.startsWith('en')) return text;
  const colon = text.indexOf(': ');
  const start = colon < 0 ? text : text.slice(0, colon);
  return Object.hasOwn(english, start) ? english[start as HostText] + text.slice(start.length) : text;
}
