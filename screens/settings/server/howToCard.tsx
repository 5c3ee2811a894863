/*
 * Shows the commands for updating a self-hosted server, each with a copy button, and a link to the
 * full guide when the repository is known. The link appears only for a repo of the form
 * owner/name: "a/b" passes, while "a/b/c" or a missing one leaves it out.
 */
import { AccountCard, AccountHint, CopyButton, OutsideLink } from '@/components';

/**
 * Within a line, `&&` stops at the first failure, so a failed pull never leads to a build or a
 * start.
 */
const commands = [
  { label: 'With Docker', command: 'docker compose pull && docker compose up -d' },
  { label: 'Without Docker', command: 'git pull && npm ci && npm run build' },
  { label: 'Then restart it (systemd)', command: 'sudo systemctl restart tembrel' },
];

export function HowToCard({ repo }: { repo: string | undefined }) {
  return (
    <AccountCard
      icon="terminal"
      title="How to update"
      status="On the computer that runs the server, in the folder you set it up from"
    >
      <dl className="qn-commands">
        {commands.map(({ label, command }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              <code>{command}</code>
              <CopyButton text={command} />
            </dd>
          </div>
        ))}
      </dl>
      <AccountHint icon="shield-check">
        Your data stays; the server backs up its database automatically before an update changes it.
      </AccountHint>
      {repo && /^[\w.-]+\/[\w.-]+$/.test(repo) && (
        <p>
          <OutsideLink
            href={`https://github.com/${repo}/blob/main/docs/self-hosting.md#${section}`}
          >
            All the steps, and how to go back
          </OutsideLink>
        </p>
      )}
    </AccountCard>
  );
}

/**
 * A heading anchor in the guide, which has to match its heading there. It may stand below the
 * component because it is read only on render.
 */
const section = 'backups-updates-and-moving';
