import { handleCallCommand } from '@/core/agent';
import { type AgentPorts, agentPorts } from '@/core/radio';

// The radio asks the hosts' agent through these. They come with the radio, not with the first load.
Object.assign(agentPorts, { handleCallCommand } satisfies Partial<AgentPorts>);
