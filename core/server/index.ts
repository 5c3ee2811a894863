export { apiRequest, askServer, isOnlineEdition, perAccount, serverClient } from './account';
export { type ServerSpeech, type ServerVoice, serverAi, serverVoices } from './ai';
export { ApiError, isOfflineError, isTimeout } from './apiError';
export {
  type ChatgptModel,
  type ChatgptStart,
  type ChatgptStatus,
  chatgptSignIn,
  chatgptUsageUrl,
} from './chatgpt';
export { type ChatReply, readChatStream } from './chatStream';
export type { AccountSession, ApiOptions, ServerClient, ServerConfig, SessionUser } from './client';
export { type Connector, postNowPlaying, serverConnectors, serverInbox } from './connectors';
export {
  type DevicesState,
  devicesStore,
  isDeviceOnline,
  knownDeviceName,
  type LinkedDevice,
  linkedDeviceName,
  loseDevices,
  myDeviceId,
} from './devices';
export {
  type GoogleWatch,
  googleApi,
  googleYouTubeApi,
  type ImapAccount,
  type ImapSettings,
  type YouTubeItem,
  type YouTubePage,
  type YouTubePlaylist,
  type YouTubeVideo,
} from './google';
export { helperApi } from './helper';
export { keepDevices } from './lastDevices';
export { type ServerTrack, serverLibrary } from './library';
export {
  type NotionActivity,
  type NotionChoice,
  type NotionNote,
  type NotionPage,
  type NotionSettings,
  type NotionStatus,
  notionCacheKey,
  notionClient,
  notionErrorText,
} from './notion';
export { type NotionChange, notionEvents } from './notionEvents';
export { listenNotionLinks } from './notionLinks';
export { makePkce, storePkce, takePkce } from './pkce';
export {
  joinUrl,
  type ProviderOptions,
  platformFetch,
  providerFetch,
  providerGetJson,
  providerPostBlob,
  providerPostForm,
  providerPostJson,
} from './provider';
export { answerList, ProviderError, StallError, withoutKey } from './providerError';
export { charsForTokens, cutReply } from './replyLength';
export { buildBreakReport, reportNoteMax, reportSignInText, sendReport } from './report';
export { handOverSecret } from './secrets';
export { type ServerUpdateInfo, serverUpdateClient, serverUpdatesApply } from './serverUpdates';
export type * from './sources';
export { streamStallMs, withStallGuard } from './stall';
export type { ReplyActivity } from './thinkTags';
