import { createStore } from '@/core/flow';
import { type ModelShareState, modelShare } from './modelShare';
import { listModelStatuses, type ModelStatus, onModelStatus } from './modelStatus';

/** The routes of the providers and the sharing of models, as the screens follow them. */
export const useModelState = createStore<{
  statuses: Record<string, ModelStatus>;
  share: ModelShareState;
}>(() => ({ statuses: {}, share: modelShare.state }));

onModelStatus(() =>
  useModelState.setState({
    statuses: Object.fromEntries(
      listModelStatuses().map(({ kind, id, status }) => [`${kind}:${id}`, status]),
    ),
  }),
);
modelShare.on((share) => useModelState.setState({ share }));
