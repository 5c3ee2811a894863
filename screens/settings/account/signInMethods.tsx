/*
 * Lists the ways to sign in to this account and lets the user link, unlink or set a password. What
 * the account has comes from the user, what the server offers from the session store, and a row
 * appears when either names it. Linking and removing call the account directly, while the password
 * is asked for in a sheet. The last way left can't be removed.
 */
import { type ReactNode, useState } from 'react';
import { AccountCard, Button, GoogleMark, Icon, Row, runAction, XMark } from '@/components';
import type { SessionUser } from '@/core/server';
import { account, sessionStore } from '@/stores';
import { PasswordSheet } from './passwordSheet';

/**
 * The ids are compared with the provider of an identity, looked up in the server's signIn and
 * passed to link and unlink, so they have to match all of these.
 */
const providers = [
  { id: 'google', name: 'Google', mark: <GoogleMark size={16} /> },
  { id: 'x', name: 'X', mark: <XMark size={14} /> },
];

/**
 * Doubles as the list of rights worth showing: a scope without an entry is left out of the text.
 */
const scopeLabels = new Map([
  ['calendar', 'Calendar'],
  ['gmail', 'Gmail'],
  ['youtube', 'YouTube'],
]);

export function SignInMethods({ user }: { user: SessionUser }) {
  const offered = sessionStore(({ config }) => config?.signIn);
  const [asking, setAsking] = useState(false);
  const { identities = [], hasPassword = false } = user;
  // The password counts as one way. One identity and a password make 2, so either can go; one
  // identity alone makes 1 and its button is disabled.
  const isOnlyWay = identities.length + Number(hasPassword) <= 1;

  // Shared by the providers and the password, which goes by the name "local" in unlink.
  const removal = (provider: string, name: string, label: string) => (
    <Button
      size="sm"
      variant="ghost"
      disabled={isOnlyWay}
      title={isOnlyWay ? 'Your only way to sign in' : undefined}
      onClick={() => runAction(() => account.auth.unlink(provider), { success: `${name} removed` })}
    >
      {label}
    </Button>
  );

  return (
    <AccountCard
      icon="key"
      title="Ways to sign in"
      status="Link more than one so you never get locked out."
    >
      <div className="qn-account__ways">
        {providers.map(({ id, name, mark }) => {
          const identity = identities.find(({ provider }) => provider === id);
          // A linked provider keeps its row even if the server has stopped offering it, or it
          // could no longer be unlinked.
          if (!identity && !offered?.[id]) return null;
          return (
            <Way
              key={id}
              mark={mark}
              name={name}
              about={identity ? identityText(identity) : 'Not linked'}
            >
              {identity ? (
                removal(id, name, 'Unlink')
              ) : (
                <Button size="sm" onClick={() => runAction(() => account.auth.link(id))}>
                  Link
                </Button>
              )}
            </Way>
          );
        })}
        {(offered?.local || hasPassword) && (
          <Way
            mark={<Icon name="key" size={16} />}
            name="Password"
            about={hasPassword ? user.email || 'Set' : 'Not set'}
          >
            {offered?.local && (
              <Button
                size="sm"
                variant={hasPassword ? 'ghost' : 'secondary'}
                onClick={() => setAsking(true)}
              >
                {hasPassword ? 'Change' : 'Add'}
              </Button>
            )}
            {hasPassword && removal('local', 'Password', 'Remove')}
          </Way>
        )}
      </div>
      <PasswordSheet
        open={asking}
        onClose={() => setAsking(false)}
        hasPassword={hasPassword}
        needEmail={!user.email}
      />
    </AccountCard>
  );
}

interface WayProps {
  mark: ReactNode;
  name: string;
  about: string;
  children: ReactNode;
}

const Way = ({ mark, name, about, children }: WayProps) => (
  <Row
    leading={<span className="qn-row__tile">{mark}</span>}
    title={name}
    subtitle={about}
    trailing={children}
  />
);

/**
 * Joins the label and the known rights. The label "Work" with the scopes calendar and another one
 * not in the map gives "Work · Calendar"; with neither label nor rights it says "Linked".
 */
function identityText({ label, scopes = [] }: NonNullable<SessionUser['identities']>[number]) {
  const rights = scopes.flatMap((scope) => scopeLabels.get(scope) ?? []).join(', ');
  return [label, rights].filter(Boolean).join(' · ') || 'Linked';
}
