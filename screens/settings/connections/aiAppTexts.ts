/**
 * Fixed English copy for the card that explains how to connect an AI assistant: a phrase that says
 * what a connected assistant can do, and a list of guides, one per kind of assistant. The phrase
 * is set in the middle of a sentence, after a colon and before a full stop, so it starts in lower
 * case and has no end mark. The card draws the guides and their steps in the order given here, so
 * that order is what the listener follows.
 */
export const aiAppAbilities =
  'now playing, list hosts, send a note, queue a segment, request a song, add a birthday or date';

/**
 * A step's `bold` words must stand in its text letter for letter and in reading order, because the
 * card looks for each one after the end of the one before. An empty list leaves the text plain.
 */
interface HowTo {
  /**
   * Also the React key of the guide, so it has to be unique in the list. In the same way a step's
   * text is its key within the guide.
   */
  assistant: string;
  /** `bold` names words of the text, in their order. */
  steps: { text: string; bold: string[] }[];
}

/** How an address is added in each assistant. */
export const aiAppHowTo: readonly HowTo[] = [
  {
    assistant: 'ChatGPT',
    steps: [
      {
        text: 'Open Settings, then Apps & Connectors, then Advanced settings, and turn on Developer mode.',
        bold: ['Settings', 'Apps & Connectors', 'Advanced settings', 'Developer mode'],
      },
      {
        text: 'Choose Create, name it Tembrel, paste the URL as the MCP server URL and pick No authentication.',
        bold: ['Create', 'MCP server URL', 'No authentication'],
      },
      {
        text: 'In a chat, turn on Tembrel from the tools menu and ask, for example, “tell my radio hosts I passed my exam”.',
        bold: [],
      },
    ],
  },
  {
    assistant: 'Claude',
    steps: [
      {
        text: 'Open Settings, then Connectors, and choose Add custom connector.',
        bold: ['Settings', 'Connectors', 'Add custom connector'],
      },
      {
        text: 'Name it Tembrel and paste the URL. Leave the advanced (OAuth) fields empty.',
        bold: [],
      },
      {
        text: 'In a chat, enable Tembrel in the tools menu, then ask Claude to send a note or queue a segment.',
        bold: [],
      },
    ],
  },
  {
    assistant: 'Grok',
    steps: [
      {
        text: 'Where Grok offers connectors or custom MCP servers, add a remote server with this URL (no authentication).',
        bold: ['connectors', 'custom MCP servers'],
      },
      {
        text: 'Developers can use it from the xAI API as a remote MCP tool with the same URL.',
        bold: ['remote MCP tool'],
      },
    ],
  },
  {
    assistant: 'Meta AI and others',
    steps: [
      {
        text: 'Any assistant that connects to remote MCP servers (Streamable HTTP) works: give it this URL with no authentication.',
        bold: [],
      },
      {
        text: 'If an app does not support custom connectors yet, its developer tools (for example the Llama API with MCP) can still use it.',
        bold: [],
      },
    ],
  },
];
