/** What the services would have mailed. The site shows it, newest first; nothing leaves this machine. */
export interface Letter {
  to: string;
  subject: string;
  text: string;
  link?: string;
  time: Date;
}

const letters: Letter[] = [];

export function mail(letter: Omit<Letter, "time">): void {
  letters.unshift({ ...letter, time: new Date() });
  letters.splice(50);
}

export function readMail(): readonly Letter[] {
  return letters;
}
