import { Notice } from '@/components';
import { signInErrorText } from '@/core/account';

/** Why a sign-in came back without an account. */
export const SignInError = ({ code }: { code?: string }) =>
  code === undefined ? null : (
    <Notice tone="danger" icon="circle-alert" role="alert">
      {signInErrorText(code)}
    </Notice>
  );
