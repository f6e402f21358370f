/** Who uses the program, as far as anybody has said. */
export class UserData {
  private username = '';

  postData({ username }: { username: string }): void {
    this.username = username;
  }

  getUsername(): string {
    return this.username;
  }
}
