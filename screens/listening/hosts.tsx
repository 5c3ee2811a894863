import { Button, EmptyState, navigate, Page } from '@/components';
import { hostsStore, radioStore } from '@/stores';
import { HostCard } from './hostCard';
import { NewCard } from './newCard';
import './cardGrid.css';

const design = () => navigate('/hosts/new');

export function Hosts() {
  const hosts = hostsStore((state) => state.hosts);
  const ready = hostsStore((state) => state.ready);
  const speakingId = radioStore((radio) => radio.speakingHostId);
  return (
    <Page
      title="Hosts"
      subtitle="The voices of your stations. Give them a personality, a brain and a voice."
      actions={
        <Button variant="primary" icon="plus" onClick={design}>
          New host
        </Button>
      }
    >
      {ready && hosts.length === 0 ? (
        <EmptyState
          icon="hosts"
          title="No hosts yet"
          description="Create a host to give your station a voice."
        />
      ) : (
        <div className="qn-card-grid">
          {hosts.map((host) => (
            <HostCard key={host.id} host={host} speaking={host.id === speakingId} />
          ))}
          {ready && (
            <NewCard title="New host" description="Design a personality" onClick={design} />
          )}
        </div>
      )}
    </Page>
  );
}
