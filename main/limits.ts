/** The host's fixed numbers, in one place. Times are in milliseconds, sizes in bytes. */
const SECOND = 1000;
const KIB = 1024;
const MIB = 1024 * KIB;

export const SPLASH_SIZE = { width: 400, height: 320 };
export const SPLASH_MINIMUM_MS = 1200;
export const LOGIN_WINDOW_SIZE = { width: 420, height: 600 };
export const DEFAULT_WINDOW_SIZE = { width: 1440, height: 900 };
export const MAIN_WINDOW_MINIMUM = { width: 1024, height: 700 };
export const CHILD_WINDOW_SIZE = { width: 1200, height: 800 };

export const WINDOW_STATE_DELAY_MS = 300;
export const LOGIN_RETRY_MS = SECOND;

export const SERVER_CHECK_TIMEOUT_MS = 10 * SECOND;
export const NETWORK_CHECK_INTERVAL_MS = 30 * SECOND;
export const NETWORK_FAILURE_THRESHOLD = 3;

export const CACHE_SIZE_LIMIT = 200 * MIB;
export const CACHE_AGE_LIMIT_MS = 30 * 24 * 3600 * SECOND;

/** The agent's services leave the first seconds to the windows. */
export const AGENT_START_DELAY_MS = 3 * SECOND;
/** Tools of a new conversation wait so long for the folder that its page has chosen. */
export const CONVERSATION_BEGIN_MS = 10 * SECOND;
/** Pages get so long to leave what is not saved before the client ends. */
export const LEAVE_PATIENCE_MS = SECOND;
/** The agent's work gets so long to end before the client ends without it. */
export const QUIT_PATIENCE_MS = 5 * SECOND;

/** A folder of the user that gives no sign of life for so long is taken for one whose drive has gone. */
export const FOLDER_PATIENCE_MS = 10 * SECOND;
export const TREE_CHANGE_DEBOUNCE_MS = 300;
/** How soon a registered folder that has gone is looked for again. */
export const ABSENT_FOLDER_RETRY_MS = 3 * SECOND;
/** What the preview of a local text file shows. */
export const LOCAL_PREVIEW_BYTES = 64 * KIB;
/** Larger files of local folders are for the program that the system has for them. */
export const MAX_PREVIEW_BYTES = 50 * MIB;

export const MAX_CONCURRENT_INVOCATIONS = 3;
export const HEARTBEAT_INTERVAL_MS = 10 * SECOND;
export const MAX_INLINE_RESULT_BYTES = 64 * KIB;
export const RESULT_SUMMARY_CHARACTERS = 2000;
export const MAX_LOCAL_ARTIFACTS_PER_INVOCATION = 16;
export const MAX_LOCAL_ARTIFACT_DESCRIPTOR_BYTES = 16 * KIB;
export const MAX_LOCAL_ARTIFACT_PREVIEW_BYTES = 20 * MIB;

export const SYNC_INTERVAL_MS = 60 * SECOND;
export const USER_EVENT_RECONNECT_MS = SECOND;
export const USER_EVENT_RECONNECT_LIMIT_MS = 30 * SECOND;
/** A stream that gives no byte for so long while a read is pending counts as dead. */
export const STREAM_SILENCE_LIMIT_MS = 60 * SECOND;

/** What is kept of a file, a page or a command's output. */
export const MAX_TOOL_OUTPUT_BYTES = 16 * MIB;
export const MAX_NOTEBOOK_BYTES = 100 * MIB;
export const DEFAULT_RESULT_LIMIT = 200;
export const PREVIEW_ROW_LIMIT = 50;
export const MAX_TABULAR_ARTIFACT_ROWS = 10_000;
