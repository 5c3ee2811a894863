// What start-up wires but doesn't load. The names stand here one by one, because a room that is
// itself loaded later takes all of its files along, and those that the first load needs with them.
export { headsUpWatch, listHeadsUps } from '@/core/headsup';
export { journalLiked } from '@/core/memory';
export { latestDossiers, runLookup } from '@/core/research';
