/** "I have an account", for those who aren't signed in: it comes with the sign-in screen. */
export const AccountButton = () => null;
