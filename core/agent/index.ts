export { handleCallCommand } from './actions/callCommand';
