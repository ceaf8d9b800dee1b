export type HttpServiceFailure =
  /** The server refused the user name or password. */
  | 'InvalidCredentials'
  /** Every attempt of the request failed. */
  | 'MaxAttemptsExceeded'
  /** Nobody is signed in. */
  | 'NoCredentials'
  /** No server could be reached, or none answered as expected. */
  | 'ServerUnavailable'
  /** The server takes no token, however new. */
  | 'TokenExpired';
